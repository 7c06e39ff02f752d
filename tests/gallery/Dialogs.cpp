/*
 * Shows one window full of buttons, each of which opens a different kind of dialog over it. The
 * function connects the buttons by id and returns at once; the dialogs are made later, on each
 * click. Where an answer is of interest, a callback passes it to tell, which shows it in a further
 * message.
 */
#include "GalleryPage.h"

#include "controls/EkButton.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/dialogs/EkNoteWindow.h"
#include "controls/dialogs/EkProgressWindow.h"
#include "foundation/EkThread.h"

// Each button opens one. The window itself asks before it closes.
static const GalleryPage dialogs(
    "dialogs", R"(
<window help="&lt;name&gt;Dialogs&lt;/name&gt; open over their owner and block it.">
 <grid columns="3">
  <button id="information" text="Information"/><button id="error" text="Error"/><button id="question" text="Question"/>
  <button id="never" text="Never again"/><button id="text" text="Text"/><button id="lines" text="Several lines"/>
  <button id="note" text="Note"/><button id="submission" text="Submission"/><button id="password" text="Password"/>
  <button id="steps" text="Steps"/><button id="aside" text="Aside"/>
 </grid>
</window>)",
    [](EkWindow& window) {
        window.GetWindow().askBeforeClose = true;
        // Used just while the page is filled, so it may capture by reference. The function it is
        // given is moved into the handler, which has to keep it for later clicks.
        const auto onClick = [&](std::u16string_view id, std::function<void()> open) {
            Find<EkButton>(window, id).OnClick.AddHandler(window, [open = std::move(open)](EkOnClickParams&) {
                open();
            });
        };
        // Holds nothing but a reference to the window, so the handlers can carry copies of it
        // after this function has returned.
        const auto tell = [&window](const EkString& text) { ShowInformationMessage(text, window); };
        // A null failure means that the work came to its end; otherwise the message of the
        // exception is shown.
        const auto tellEnd = [tell](const EkException* failure) {
            tell(failure ? failure->GetMessage() : EkString(u"All is done."));
        };
        onClick(u"information", [tell] { tell(u"All presets have been saved."); });
        onClick(u"error", [&window] {
            // Thrown inside the function handed over, so that it passes through ReportFailures and
            // not through the click handler.
            ReportFailures(window, [] { throw EkException(u"Could not open file. There is no such file."); });
        });
        onClick(u"question", [&window, tell] {
            ShowQuestionMessage(DialogText::FromMarkup(
                                    u"<b>Reset the band?</b><p>All its settings go back to their defaults."),
                                window, false, {}, window, [tell] { tell(u"Yes"); });
        });
        onClick(u"never", [&window, tell] {
            ShowQuestionMessageNeverAgain(
                EkString(u"Reset the band?"), window, false, {}, window, [tell](bool yes, bool neverAgain) {
                    // Both answers arrive here, unlike in the plain question above, whose callback
                    // takes none. A No with the box ticked reads "No, never ask again".
                    tell(EkString(yes ? u"Yes" : u"No") + (neverAgain ? u", never ask again" : u""));
                });
        });
        const auto ask = [&window, tell](const EkString& prompt, const EkString& text,
                                         const TextEntryOptions& options) {
            // tell itself is the callback, so the text that was entered is shown in a message.
            AskForText(prompt, text, window, options, window, tell);
        };
        onClick(u"text", [ask] { ask(u"New name of the preset", u"Loud drums", {.caption = u"Rename"}); });
        onClick(u"lines", [ask] { ask({}, u"What it does", {.isMultiLine = true, .blocks = false}); });
        onClick(u"password",
                [ask] { ask(u"Password", u"secret", {.isPassword = true, .hasCancel = false}); });
        onClick(u"note", [&window, tell] {
            OpenDialog(std::make_unique<EkNoteWindow>(window, EkString(u"note")), window, window,
                       [tell](EkNoteWindow* form, int result) {
                           // form is tested before use, as the callback gets a pointer. A result
                           // other than 1 is passed over in silence.
                           if (form && result == 1) tell(form->GetNoteText());
                       });
        });
        onClick(u"submission", [&window] {
            OpenDialog(std::make_unique<EkNoteWindowWithAttachement>(window, EkString(u"submission")), window,
                       window, [](EkNoteWindowWithAttachement*, int) {});
        });
        onClick(u"steps", [&window, tellEnd] {
            EkProgressWindow::RunSteps(
                {.info = EkString(u"Eight steps of ten"), .maximum = 8, .stageCount = 2}, window,
                [step = 0](EkProgressWindow& progress) mutable {
                    // The counter lives in the closure, which is why the lambda is mutable. Both
                    // stages run up to 8: at step 37 the first stands at 37 / 10 = 3, by integer
                    // division, and the second at 7 * 0.8 = 5.6. At step 80 they show 8 and 0, and
                    // the false returned ends the run.
                    ++step;
                    progress.SetProgress(step / 10);
                    progress.SetProgress(step % 10 * 0.8, 1);
                    return step < 80;
                },
                window, tellEnd);
        });
        onClick(u"aside", [&window, tellEnd] {
            EkProgressWindow::RunAside(
                {.info = EkString(u"Waits for a server that never answers")}, window,
                [](EkProgressWindow& progress) {
                    // The loop has no end of its own and is left just by the exception of
                    // ThrowIfCancelled. The pause comes after each check, so a cancel is noticed
                    // within about 50 ms.
                    for (;; SleepMilliseconds(50)) progress.ThrowIfCancelled();
                },
                window, tellEnd);
        });
    });
