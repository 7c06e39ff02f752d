/*
 * Loads a sound file beside the user interface under a progress window and hands it to a callback.
 * AskForRecording only puts a file dialog in front and then calls LoadRecording. The work and its
 * completion are two separate functions, which share the buffer and the cancel flag through
 * pointers.
 */
#include "graphs/generator/LoadRecording.h"

#include "controls/dialogs/EkProgressWindow.h"
#include "controls/files/EkFileDialog.h"
#include "dsp/AudioFiles.h"
#include "foundation/Translate.h"

void AskForRecording(const EkString& title, EkControl& owner, EkEventTarget& target,
                     std::function<void(Recording, const EkString&)> done) {
    const EkFileFilters filters{{Translate(u"Audio files"), {u"flac", u"mp3", u"wav"}}};
    OpenDialog(std::make_unique<EkFileDialog>(EkString(u"AudioFileAnalysis"), false, title, filters), owner,
               target,
               [&owner, &target, done = std::move(done),
                pointer = EkControlPointer(owner)](EkFileDialog* dialog, int result) {
                   // The owner is captured by reference and may be gone when the dialog closes, so
                   // pointer is tested before it is used.
                   if (dialog && pointer && result == 1)
                       LoadRecording(dialog->GetFilePath(), true, owner, target, done);
               });
}

void LoadRecording(const EkString& path, bool showsFailure, EkControl& owner, EkEventTarget& target,
                   std::function<void(Recording, const EkString&)> done) {
    // A pointer to a pointer: both functions below copy the outer one and so see the same inner
    // one, which stays null until loading succeeds.
    const auto loaded = std::make_shared<std::shared_ptr<EkAudioSampleBuffer>>();
    const auto wasCancelled = std::make_shared<bool>(false);
    EkProgressOptions options;
    options.info = Translate(u"Loading...");
    EkProgressWindow::RunAside(
        options, owner,
        [=](EkProgressWindow& progress) {
            // Here done is the progress, not the callback. An exception from SetProgress becomes a
            // false result, which tells the decoder to stop, and the flag stays set for the
            // completion below.
            const auto goesOn = [&](double done) {
                try {
                    progress.SetProgress(done);
                } catch (const EkException&) { // decoders in C know no exceptions
                    *wasCancelled = true;
                }
                return !*wasCancelled;
            };
            *loaded = std::make_shared<EkAudioSampleBuffer>(LoadAudioFile(path, goesOn));
        },
        target,
        [=, pointer = EkControlPointer(owner)](const EkException* failure) {
            if (!failure && *loaded) return done(*loaded, path);
            // A failure after a cancel isn't reported, as the user wanted it.
            if (failure && showsFailure && pointer && !*wasCancelled)
                ShowErrorMessage(failure->GetMessage(), *pointer);
        });
}
