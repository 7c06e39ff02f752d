#pragma once

#include "dsp/EkAudioSampleBuffer.h"
#include "gui/EkControl.h"

#include <memory>

using Recording = std::shared_ptr<const EkAudioSampleBuffer>;

// Asks for a sound file and loads it while the user sees how long it takes. `done` gets it with its path; who
// cancels isn't heard of, and what fails is shown.
void AskForRecording(const EkString& title, EkControl& owner, EkEventTarget& target,
                     std::function<void(Recording recording, const EkString& path)> done);
// The same for a known file. What fails is not even shown: it may be gone since.
void LoadRecording(const EkString& path, bool showsFailure, EkControl& owner, EkEventTarget& target,
                   std::function<void(Recording recording, const EkString& path)> done);
