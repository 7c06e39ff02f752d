#pragma once

#include "foundation/EkList.h"

#include <cstdint>

struct EkNoteEvent {
    int32_t time = 0;    // frame of the block
    double position = 0; // quarter notes
    int32_t channel = 0; // 0..15; 16 for notes that come from elsewhere
    int32_t note = 0;    // 0..127
    double velocity = 0; // 0..1
    bool on = false;
    // Filled in by the processor.
    int32_t noteCount = 0;    // how often this note is held
    int32_t channelCount = 0; // how many notes the channel holds
    bool sustained = false;   // the pedal is down
};

// Hears MIDI messages on the audio thread. Times are frames of the block, positions quarter notes; channels
// count from 0, values are 0..1 where nothing else is said.
class EkMIDIProcessorBase {
  public:
    virtual ~EkMIDIProcessorBase() = default;

    virtual void ProcessNote(const EkNoteEvent& event);
    virtual void ProcessAllNotesOff(int time, double position);
    virtual void ProcessMonoMode(int time, double position, int channel);
    // The note is -1 for the pressure of the whole channel.
    virtual void ProcessAftertouch(int time, double position, int channel, int note, double value);
    virtual void ProcessProgramChange(int time, double position, int channel, int program);
    virtual void ProcessVolume(int time, double position, int channel, double value);
    virtual void ProcessPanorama(int time, double position, int channel, double value);  // -1..1
    virtual void ProcessPitchBend(int time, double position, int channel, double value); // -1..1
    // True for a controller that has a meaning of its own.
    virtual bool ProcessMIDIController(int time, double position, int channel, int controller, double value);

    double volume = 0.5, panorama = 0, pitchBend = 0; // as last heard

    // Everything heard goes on to these. They are not owned; change the list while no block runs.
    EkList<EkMIDIProcessorBase*> listeners;
    uint32_t channelMask = ~0u;    // bit n: hears channel n
    const bool* enabled = nullptr; // hears nothing while this is false

  private:
    template <class Call> void PassOn(int channel, Call&& call);
};

// Tempo and place of the song, filled in by the host's side before each block.
struct EkMIDIState {
    double tempo = 120;                    // quarter notes per minute
    double songPosition = 0, barStart = 0; // quarter notes
    int32_t timeSignatureNumerator = 4, timeSignatureDenominator = 4;
    double cycleStart = -1, cycleEnd = -1; // quarter notes, -1 without a loop
    bool transportPlaying = false, transportJumped = false, transportPlayingChanged = false;
    double midiRate = 44100; // frames per second of the times of MIDI events
};

// Decodes MIDI messages and keeps count of the notes that are held.
class EkMIDIProcessor : public EkMIDIProcessorBase, public EkMIDIState {
  public:
    // Three bytes, at a frame of the coming block. True when the message was understood.
    bool ProcessMIDIEvent(int time, const uint8_t* message);
    // Counts the note and passes it on. Channels, notes and offs that don't fit are ignored.
    void ProcessNotePerform(EkNoteEvent event);

    void ProcessAllNotesOff(int time, double position) override;
    void ProcessMonoMode(int time, double position, int channel) override;
    bool ProcessMIDIController(int time, double position, int channel, int controller, double value) override;

    void SendNote(int time, int channel, int note, double velocity, bool on);
    // Four bytes to the host.
    virtual void SendMIDIEvent(int /*time*/, const uint8_t* /*message*/) {}

  private:
    static constexpr int channels = 17, notes = 128;

    void SetSustain(int time, double position, int channel, bool down);
    void Release(int time, double position, int channel, int note);

    bool sustain[channels] = {}; // the pedal is down
    int32_t held[channels][notes] = {},
            sustained[channels][notes] = {}; // the latter are held by the pedal only
    int32_t totals[channels] = {};
};
