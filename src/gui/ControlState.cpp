#include "gui/EkCaptionButton.h"
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "gui/ReadAttributes.h"
#include "io/EkFile.h"

// How the user left a window, kept in a file for each window id: place and size, collapsed panels, switches
// and what the controls inside add.

namespace {

// Ids become names of attributes and elements. Others, such as the numbers of controls without an id, differ
// from one run to the next or are no names: those controls are known by their place.
EkString GetStateName(const EkString& id, char16_t kind, size_t place) {
    const auto isLetter = [](char16_t c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
    };
    const auto isPart = [&](char16_t c) {
        return isLetter(c) || (c >= '0' && c <= '9') || c == '-' || c == '.';
    };
    if (!id.IsEmpty() && isLetter(id[0]) && std::ranges::all_of(id, isPart)) return id;
    return EkString::FromCharacter(kind) + EkString::FromInteger(int64_t(place));
}

// Never more than any screen could have, so that sums of them can't overflow.
int ReadPixels(const EkXMLItem& element, std::u16string_view name, int missing) {
    const EkString* const text = element.FindAttribute(name);
    return text ? int(std::clamp<int64_t>(TextToInteger(*text), -1'000'000, 1'000'000)) : missing;
}

} // namespace

bool EkControl::StoreState(EkXMLItem& element) {
    bool hasStored = false;
    if (collapsable) {
        element.SetAttributeInteger(u"collapsed", collapsed);
        hasStored = true;
    }
    for (size_t i = 0; i < captionButtons.size(); ++i)
        if (const EkCaptionButton& button = *captionButtons[i]; button.HasOwnState())
            element.SetAttributeInteger(GetStateName(button.GetId(), u'b', i), button.IsSwitched());
    if (window && window->saveWindowPosition) {
        element.SetAttributeInteger(u"windowposx", position.x);
        element.SetAttributeInteger(u"windowposy", position.y);
        hasStored = true;
    }
    if (window && window->saveWindowSize) {
        if (GetRoot().IsMaximized()) {
            element.SetAttributeInteger(u"maximized", 1);
        } else {
            element.SetAttributeInteger(u"windowsizex", size.x);
            element.SetAttributeInteger(u"windowsizey", size.y);
        }
    }
    if (!saveSubcontrolState) return hasStored;
    for (size_t i = 0; i < children.size(); ++i) {
        if (!children[i]->enableSaveState) continue;
        EkXMLItem& item = element.AppendSubItem(GetStateName(children[i]->id, u'c', i));
        if (children[i]->StoreState(item))
            hasStored = true;
        else
            item.Delete();
    }
    return hasStored;
}

void EkControl::LoadState(const EkXMLItem& element) {
    int isCollapsed = 0;
    ReadInteger(element, u"collapsed", isCollapsed);
    if (collapsable) SetCollapsed(isCollapsed != 0);
    if (saveSubcontrolState) {
        for (size_t i = 0; i < captionButtons.size(); ++i) {
            EkCaptionButton& button = *captionButtons[i];
            if (!button.HasOwnState()) continue;
            bool isOn = button.IsSwitched();
            ReadFlag(element, GetStateName(button.GetId(), u'b', i), isOn);
            button.SetSwitched(isOn);
        }
        for (size_t i = 0; i < children.size(); ++i)
            if (children[i]->enableSaveState)
                if (const EkXMLItem* const item = element.FindSubItem(GetStateName(children[i]->id, u'c', i)))
                    children[i]->LoadState(*item);
    }
    // Last, since collapsed panels need less room.
    if (window && window->system && (window->saveWindowPosition || window->saveWindowSize))
        GetRoot().LoadWindowPlace(element);
}

void EkWindow::LoadWindowPlace(const EkXMLItem& element) {
    if (!window->laidOut) MeasureWindow();
    if (ReadPixels(element, u"maximized", 0) != 0 && (window->resizableX || window->resizableY) &&
        !IsEmbedded()) {
        Maximize();
        window->positionRestored = true;
        return;
    }
    if (!element.FindAttribute(u"windowposx")) return;
    const EkPoint largest = window->keepSizeWhereNotPlastic ? maximalSize : GetMaximalSize();
    const EkRect wanted = EkRect::FromSize(
        ReadPixels(element, u"windowposx", 0), ReadPixels(element, u"windowposy", position.y),
        std::max({std::min(ReadPixels(element, u"windowsizex", size.x), largest.x), minimalSize.x, 1}),
        std::max({std::min(ReadPixels(element, u"windowsizey", size.y), largest.y), minimalSize.y, 1}));

    // A monitor may have gone since: what lies far away is forgotten, the rest is moved and cut to fit.
    const EkPoint corner = wanted.GetPosition();
    const EkRect area = EkWindows::Get().GetSystem()->GetWorkArea(&corner);
    const EkPoint room = area.GetSize();
    if (!EkRect{area.x1 - room.x, area.y1 - room.y, area.x2 + room.x, area.y2 + room.y}.Contains(wanted))
        return;
    Change(size, EkPoint{std::min(wanted.GetWidth(), room.x), std::min(wanted.GetHeight(), room.y)});
    EkPoint place = position; // which is the host's business when the window lies in another one
    if (!IsEmbedded())
        place = {std::clamp(wanted.x1, area.x1, area.x2 - size.x + 1),
                 std::clamp(wanted.y1, area.y1, area.y2 - size.y + 1)};
    const EkPoint shown = GetShownSize();
    SetWindowRect(EkRect::FromSize(place.x, place.y, shown.x, shown.y));
    window->positionRestored = true;
}

// Empty for windows that remember nothing: menus, and those without an id of their own.
EkString EkWindow::GetStateFilePath() const {
    const EkString& folder = EkWindows::Get().stateFolder;
    if (folder.IsEmpty() || id.IsEmpty() || id.IsDigits() || GetWindow().menuWindow) return {};
    return folder + u"/" + EkFile::MakeFileName(id) + u".winstate";
}

bool EkWindow::SaveWindowState() {
    const EkString path = GetStateFilePath();
    if (path.IsEmpty()) return false;
    try {
        ReadWindowRect(false); // a window manager may have moved it
        EkXMLItem state(u"ControlState");
        StoreState(state);
        EkFile::CreatePath(EkWindows::Get().stateFolder);
        state.SaveToFile(path, EkXMLLayout::Compact);
        return true;
    } catch (const EkException&) { // a full disk doesn't keep a window from closing
        return false;
    }
}

bool EkWindow::LoadWindowState() {
    const EkString path = GetStateFilePath();
    if (path.IsEmpty() || !EkFile::Exists(path)) return false;
    try {
        EkXMLItem state;
        state.LoadFromFile(path, EkStateLimits);
        LoadState(state);
        return true;
    } catch (const EkException&) { // a damaged file; what was read until there stays
        return false;
    }
}
