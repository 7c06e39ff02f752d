#include "controls/help/ShowHelp.h"

#include "controls/EkButton.h"
#include "controls/EkViewer.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/files/EkFileDialog.h"
#include "controls/help/HelpPage.h"
#include "controls/help/WriteDocumentation.h"
#include "io/EkFile.h"
#include "richtext/EkSTML.h"

namespace {

std::unique_ptr<EkViewerWindow> MakeWindow(EkContentDataRef content, EkControl& owner,
                                           const EkString& caption) {
    auto window = std::make_unique<EkViewerWindow>(&owner, std::move(content), caption, EkString(u"help"));
    window->GetWindow().autoSaveState = false;
    window->minimalClientSize.x = 400;
    return window;
}

void AddBrowserButton(EkViewerWindow& window) {
    auto* const button = new EkButton(&window, u"Generate", Translate(u"View in web browser"));
    button->modalValue = EkModalValue::Yes;
    button->SetHelp(Translate(
        u"<name>View in web browser button</name> generates the documentation as HTML and opens it in your "
        u"web browser. This has a few advantages. First you can control the layout, font sizes etc., the "
        u"same way you are used to in your browser. Second, you can browse it offline, thus without having "
        u"the software open, on your mobile for instance."));
    window.layouts.front()->InsertControl(0, *button); // that of the other buttons
}

void OpenInBrowser(EkControl& control, const HelpSurroundings& surroundings) {
    EkString name = control.GetId();
    name.ReplaceNoCase(u"Harvonel ", {});
    name = EkFile::MakeFileName(name);
    const EkString folder =
        CombinePath(ResolveRelativeToFile(u"Documentations", surroundings.dataFolder), name);
    EkFile::CreatePath(folder);
    const EkString page = CombinePath(folder, name + u"_documentation.htm");
    WriteDocumentation(control, page, surroundings);
    EkFile::ExecuteWWW(page);
}

void AskForDocumentation(EkControl& control, const HelpSurroundings& surroundings) {
    const EkFileFilters filters{{Translate(u"HTM files"), {u"htm"}}};
    OpenDialog(std::make_unique<EkFileDialog>(EkString(u"generatedocumentation"), true,
                                              Translate(u"Generate documentation"), filters),
               control, control, [&control, surroundings](EkFileDialog* dialog, int result) {
                   if (!dialog || result != int(EkModalValue::Ok)) return;
                   ReportFailures(control,
                                  [&] { WriteDocumentation(control, dialog->GetFilePath(), surroundings); });
               });
}

} // namespace

void ShowHelpWindow(EkContentDataRef content, EkControl& owner, const EkString& caption) {
    OpenDialog(MakeWindow(std::move(content), owner, caption), owner, owner.GetRoot(),
               [](EkViewerWindow*, int) {});
}

void ShowHelp(EkControl& control, HelpRequest how, const HelpSurroundings& surroundings) {
    constexpr uint8_t developerKeys = EkSystemEvent::Ctrl | EkSystemEvent::Alt | EkSystemEvent::Shift;
    const bool isDeveloper =
        how != HelpRequest::Key && (EkWindows::Get().GetInputState() & developerKeys) == developerKeys;
    if (how == HelpRequest::RightButton) {
        if (isDeveloper)
            ReportFailures(control, [&] { SaveWindowScreenshot(control.GetRoot(), surroundings); });
        return;
    }
    if (isDeveloper) return AskForDocumentation(control, surroundings);
    HelpPage page = MakeHelpPage(control);
    EkControl& subject = *page.subject;
    if (!page.document) {
        if (how == HelpRequest::Button)
            ShowHelpWindow(
                EkContentDataRef::ConstructText(Translate(u"Sorry, no help is defined for this control."),
                                                EkDrawer::TextMiddle),
                subject);
        return;
    }
    auto window = MakeWindow(EkContentDataRef::ConstructSTML(std::move(page.document)), subject, {});
    AddBrowserButton(*window);
    OpenDialog(std::move(window), subject, subject, [&subject, surroundings](EkViewerWindow*, int result) {
        if (result == int(EkModalValue::Yes))
            ReportFailures(subject, [&] { OpenInBrowser(subject, surroundings); });
    });
}
