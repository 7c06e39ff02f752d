/*
 * Sends raw messages and ready-made note events into a MIDI processor and compares what a listener
 * writes down. The fixture adds the listener before a test starts and is built anew for each, so
 * held notes and pedals do not carry over. Heard empties the record, which limits a check to what
 * came since the last one.
 */
#include "plugin/EkMIDIProcessor.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

// Writes down what it hears: "+60" and "-60" with the count that is left.
struct Listener : EkMIDIProcessorBase {
    std::string heard;
    EkNoteEvent last;
    void ProcessNote(const EkNoteEvent& event) override {
        last = event;
        heard +=
            (event.on ? "+" : "-") + std::to_string(event.note) + ":" + std::to_string(event.noteCount) + " ";
    }
    void ProcessPitchBend(int, double, int, double value) override { pitchBend = value; }
};

struct MIDI : testing::Test {
    MIDI() { processor.listeners.Add(&listener); }
    bool Send(int status, int first, int second, int time = 0) {
        const uint8_t message[3] = {uint8_t(status), uint8_t(first), uint8_t(second)};
        return processor.ProcessMIDIEvent(time, message);
    }
    // What was heard since the last question.
    std::string Heard() { return std::exchange(listener.heard, {}); }

    EkMIDIProcessor processor;
    Listener listener;
};

} // namespace

TEST_F(MIDI, NotesAreCountedAndSurplusOffsDropped) {
    Send(0x90, 60, 100);
    Send(0x90, 60, 0); // is an off
    Send(0x80, 60, 0);
    EXPECT_EQ(Heard(), "+60:1 -60:0 ");
    Send(0x90, 60, 127, 5);
    EXPECT_EQ(listener.last.velocity, 126 / 127.0);
    EXPECT_EQ(listener.last.time, 4);
}

TEST_F(MIDI, ThePedalHoldsEachNoteOnce) {
    Send(0xB0, 64, 127);
    Send(0x90, 60, 100);
    Send(0x80, 60, 0);
    Send(0x80, 60, 0);
    Send(0xB0, 64, 0);
    // Two offs and the release of the pedal give only two entries, so the surplus off does not
    // push the count below zero.
    EXPECT_EQ(Heard(), "+60:1 -60:1 -60:0 ");
    Send(0x90, 60, 100);
    Send(0x80, 60, 0);
    EXPECT_EQ(Heard(), "+60:1 -60:0 ");
}

TEST_F(MIDI, EachChannelHasItsPedal) {
    // The low four bits of the status are the channel: the pedal is down on 0, the note plays on 1
    // and is not held.
    Send(0xB0, 64, 127);
    Send(0x91, 60, 100);
    Send(0x81, 60, 0);
    EXPECT_EQ(Heard(), "+60:1 -60:0 ");
}

TEST_F(MIDI, AllNotesOffReleasesEverything) {
    Send(0x90, 60, 100);
    Send(0x90, 60, 100);
    Send(0x93, 61, 100);
    // A status byte can only name channels 0 to 15, so a note on channel 16 has to enter as an
    // event. The command on channel 0 must release it too, like the one on channel 3.
    const EkNoteEvent other{.channel = 16, .note = 62, .on = true};
    processor.ProcessNotePerform(other);
    Heard();
    Send(0xB0, 123, 0);
    EXPECT_EQ(Heard(), "-60:1 -60:0 -61:0 -62:0 ");
}

TEST_F(MIDI, NumbersBeyondTheTablesAreIgnored) {
    for (const int wrong : {-1, 128, 60000}) {
        EkNoteEvent event;
        event.on = true;
        event.note = wrong;
        processor.ProcessNotePerform(event);
        event.note = 60;
        event.channel = wrong;
        processor.ProcessNotePerform(event);
        processor.ProcessMIDIController(0, 0, wrong, 64, 0);
    }
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(Send(0xF8, 0, 0));
    // The top bit of 0x3C is clear, so it is no status byte.
    EXPECT_FALSE(Send(0x3C, 0, 0));
}

TEST_F(MIDI, ListenersHearWhatTheyWant) {
    bool enabled = true;
    listener.enabled = &enabled;
    // Bit n admits channel n, so 0x93 passes and 0x92 does not.
    listener.channelMask = 1 << 3;
    Send(0x92, 60, 100);
    EXPECT_EQ(Heard(), "");
    Send(0x93, 60, 100);
    EXPECT_EQ(Heard(), "+60:1 ");
    enabled = false;
    Send(0x83, 60, 100);
    EXPECT_EQ(Heard(), "");
    enabled = true;
    // Two data bytes of 127 make the highest bend, 16383, which becomes 1.
    Send(0xE3, 127, 127);
    EXPECT_EQ(listener.pitchBend, 1);
}
