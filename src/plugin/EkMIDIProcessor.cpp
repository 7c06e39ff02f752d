/*
 * Decodes MIDI messages into calls with a frame, a song position and scaled values, and hands them
 * on to listeners picked by channel. The base class only remembers a few values and forwards; the
 * derived class counts notes and interprets controllers before or after calling the base. Each
 * note passes through tables of how often it is held and how many of these holds are left to the
 * pedal. The pedal's share never exceeds the holds, and the total of a channel is the sum of its
 * holds.
 */
#include "plugin/EkMIDIProcessor.h"

#include <algorithm>

namespace {

enum Controller {
    VolumeController = 7,
    PanoramaController = 10,
    SustainPedal = 64,
    AllNotesOff = 123,
    MonoMode = 126
};

} // namespace

// A negative channel reaches everybody, whatever they listen to.
template <class Call> void EkMIDIProcessorBase::PassOn(int channel, Call&& call) {
    // A null `enabled` counts as enabled. The remainder keeps the shift within the 32 bits of the
    // mask, and channel 16 has bit 16 for itself.
    for (EkMIDIProcessorBase* listener : listeners)
        if (channel < 0 ||
            ((!listener->enabled || *listener->enabled) && (listener->channelMask >> (channel % 32) & 1)))
            call(*listener);
}

void EkMIDIProcessorBase::ProcessNote(const EkNoteEvent& event) {
    PassOn(event.channel, [&](auto& listener) { listener.ProcessNote(event); });
}

void EkMIDIProcessorBase::ProcessAllNotesOff(int time, double position) {
    PassOn(-1, [&](auto& listener) { listener.ProcessAllNotesOff(time, position); });
}

void EkMIDIProcessorBase::ProcessMonoMode(int time, double position, int channel) {
    PassOn(channel, [&](auto& listener) { listener.ProcessMonoMode(time, position, channel); });
}

void EkMIDIProcessorBase::ProcessAftertouch(int time, double position, int channel, int note, double value) {
    PassOn(channel,
           [&](auto& listener) { listener.ProcessAftertouch(time, position, channel, note, value); });
}

void EkMIDIProcessorBase::ProcessProgramChange(int time, double position, int channel, int program) {
    PassOn(channel, [&](auto& listener) { listener.ProcessProgramChange(time, position, channel, program); });
}

void EkMIDIProcessorBase::ProcessVolume(int time, double position, int channel, double value) {
    // One value serves all channels, so the last message wins whatever its channel.
    volume = value;
    PassOn(channel, [&](auto& listener) { listener.ProcessVolume(time, position, channel, value); });
}

void EkMIDIProcessorBase::ProcessPanorama(int time, double position, int channel, double value) {
    panorama = value;
    PassOn(channel, [&](auto& listener) { listener.ProcessPanorama(time, position, channel, value); });
}

void EkMIDIProcessorBase::ProcessPitchBend(int time, double position, int channel, double value) {
    pitchBend = value;
    PassOn(channel, [&](auto& listener) { listener.ProcessPitchBend(time, position, channel, value); });
}

bool EkMIDIProcessorBase::ProcessMIDIController(int time, double position, int channel, int controller,
                                                double value) {
    PassOn(channel, [&](auto& listener) {
        listener.ProcessMIDIController(time, position, channel, controller, value);
    });
    // The base gives no controller a meaning, and the answers of the listeners are not collected.
    return false;
}

bool EkMIDIProcessor::ProcessMIDIEvent(int time, const uint8_t* message) {
    // Later frames move one forward in time; frame 0 stays, so that this step never makes a time
    // negative.
    if (time > 0) --time;
    const int status = message[0], channel = status & 0x0F;
    const int first = message[1] & 0x7F, second = message[2] & 0x7F;
    // Frames become quarter notes: at tempo 120 and 44100 frames per second, 22050 frames are
    // 22050 * 120 / (44100 * 60) = 1.
    const double position = songPosition + time * tempo / (midiRate * 60);
    switch (status & 0xF0) {
    case 0x80:
    case 0x90: {
        // Velocity 127 arrives as 126/127.
        const double velocity = std::max(second - 1, 0) / 127.0;
        // In MIDI a note-on with velocity 0 is a note-off. The raw byte is tested because velocity
        // 1 also ends up as 0 above, yet still starts a note.
        const bool on = (status & 0xF0) == 0x90 && second != 0;
        ProcessNotePerform({time, position, channel, first, velocity, on});
        return true;
    }
    case 0xA0:
        ProcessAftertouch(time, position, channel, first, second / 127.0);
        return true;
    case 0xB0:
        return ProcessMIDIController(time, position, channel, first, second / 127.0);
    case 0xC0:
        ProcessProgramChange(time, position, channel, first);
        return false;
    case 0xD0:
        ProcessAftertouch(time, position, channel, -1, first / 127.0);
        return true;
    case 0xE0:
        // Two 7-bit halves, the low one first, make 0..16383. Dividing by 8191.5 maps the ends
        // exactly to -1 and 1; the middle, 8192, lands just above 0.
        ProcessPitchBend(time, position, channel, (first + second * 128) / 8191.5 - 1);
        return true;
    default:
        return false;
    }
}

// `held` includes the holds of the pedal. With the pedal down, a press makes `held` 1 and its
// release makes `sustained` 1 while `held` stays; another release is dropped, since 1 <= 1.
// Lifting the pedal then brings both to 0.
void EkMIDIProcessor::ProcessNotePerform(EkNoteEvent event) {
    if (event.channel < 0 || event.channel >= channels || event.note < 0 || event.note >= notes) return;
    int32_t& count = held[event.channel][event.note];
    int32_t& byPedal = sustained[event.channel][event.note];
    int32_t& total = totals[event.channel];
    if (event.on) {
        ++count;
        ++total;
    } else if (count <= byPedal) { // no key of this note is down
        return;
    } else if (sustain[event.channel]) {
        // The release is still passed on, with unchanged counts and `sustained` set, so listeners
        // can tell that the note goes on.
        ++byPedal;
    } else {
        --count;
        --total;
    }
    event.noteCount = count;
    event.channelCount = total;
    event.sustained = sustain[event.channel];
    ProcessNote(event);
}

// Sends a note-off, as `on` and `velocity` keep their defaults. The caller makes sure that the
// note is held, or the counts would fall below zero.
void EkMIDIProcessor::Release(int time, double position, int channel, int note) {
    EkNoteEvent event{time, position, channel, note};
    event.noteCount = --held[channel][note];
    event.channelCount = --totals[channel];
    ProcessNote(event);
}

void EkMIDIProcessor::SetSustain(int time, double position, int channel, bool down) {
    sustain[channel] = down;
    if (down) return;
    // Every hold gets a note-off of its own: a note struck twice under the pedal sends two, with
    // counts 1 and 0 if no key is down.
    for (int note = 0; note < notes; ++note)
        for (int32_t& byPedal = sustained[channel][note]; byPedal > 0;) {
            --byPedal;
            Release(time, position, channel, note);
        }
}

void EkMIDIProcessor::ProcessAllNotesOff(int time, double position) {
    EkMIDIProcessorBase::ProcessAllNotesOff(time, position);
    for (int channel = 0; channel < channels; ++channel)
        for (int note = 0; note < notes; ++note) {
            // The pedal's share goes first, because all holds end here. A leftover would let a
            // later lift of the pedal release notes that are no longer held.
            sustained[channel][note] = 0;
            while (held[channel][note] > 0) Release(time, position, channel, note);
        }
}

void EkMIDIProcessor::ProcessMonoMode(int time, double position, int channel) {
    EkMIDIProcessorBase::ProcessMonoMode(time, position, channel);
    // Ends the notes of all channels, not just of the given one.
    ProcessAllNotesOff(time, position);
}

bool EkMIDIProcessor::ProcessMIDIController(int time, double position, int channel, int controller,
                                            double value) {
    // The channel indexes `sustain` further down, so others are turned away before anything is
    // forwarded.
    if (channel < 0 || channel >= channels) return false;
    // Listeners get the plain controller first, then a second, specific call if it has a meaning
    // here.
    EkMIDIProcessorBase::ProcessMIDIController(time, position, channel, controller, value);
    switch (controller) {
    case VolumeController:
        ProcessVolume(time, position, channel, value);
        return true;
    case PanoramaController:
        ProcessPanorama(time, position, channel, value * 2 - 1);
        return true;
    case SustainPedal:
        // The pedal is down from byte 64 on: 64 / 127 is 0.504, 63 / 127 is 0.496.
        SetSustain(time, position, channel, value >= 0.5);
        return true;
    case AllNotesOff:
        ProcessAllNotesOff(time, position);
        return true;
    case MonoMode:
        ProcessMonoMode(time, position, channel);
        return true;
    default:
        return false;
    }
}

// Leaves the counts of held notes alone. Channel 16 goes out as 0, and velocity is cut, not
// rounded: 0.5 becomes 63.
void EkMIDIProcessor::SendNote(int time, int channel, int note, double velocity, bool on) {
    const uint8_t message[4] = {uint8_t((on ? 0x90 : 0x80) | (channel & 0x0F)), uint8_t(note & 0x7F),
                                uint8_t(std::clamp(velocity, 0.0, 1.0) * 127), 1};
    SendMIDIEvent(time, message);
}
