#include "gui/EkCaptionButton.h"
#include "gui/EkControl.h"
#include "gui/EkStyle.h"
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

// As wide as a screen can be: sums of these stay within 64 bits, and results within an int.
int64_t ReadPixels(const EkXMLItem& element, std::u16string_view name, int64_t missing) {
    const EkString* const text = element.FindAttribute(name);
    return text ? std::clamp<int64_t>(TextToInteger(*text), -1'000'000, 1'000'000) : missing;
}

} // namespace

bool EkControl::StoreState(EkXMLItem& element) {
    bool hasStored = false;
    if (collapsable) {
        element.SetAttributeInteger(u"collapsed", collapsed);
        hasStored = true;
    }
    for (size_t i = 0; i < captionButtons.size(); ++i)
        if (const EkCaptionButton& button = *captionButtons[i]; button.IsSwitch())
            element.SetAttributeInteger(GetStateName(button.GetId(), u'b', i), button.IsSwitched());
    if (window && window->saveWindowPosition) {
        element.SetAttributeInteger(u"windowposx", position.x);
        element.SetAttributeInteger(u"windowposy", position.y);
        hasStored = true;
    }
    if (window && window->saveWindowSize) {
        if (IsMaximized()) {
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
        LoadWindowPlace(element);
}

void EkControl::LoadWindowPlace(const EkXMLItem& element) {
    if (!window->laidOut) MeasureWindow();
    if (ReadPixels(element, u"maximized", 0) != 0 && (window->resizableX || window->resizableY) &&
        !IsEmbedded()) {
        Maximize();
        window->positionRestored = true;
        return;
    }
    if (!element.FindAttribute(u"windowposx")) return;
    const EkPoint largest = window->keepSizeWhereNotPlastic ? maximalSize : GetMaximalSize();
    const auto limit = [&](int64_t wanted, int EkPoint::*axis) {
        return std::max<int64_t>(std::min<int64_t>(wanted, largest.*axis), std::max(minimalSize.*axis, 1));
    };
    int64_t width = limit(ReadPixels(element, u"windowsizex", size.x), &EkPoint::x);
    int64_t height = limit(ReadPixels(element, u"windowsizey", size.y), &EkPoint::y);

    // A monitor may have gone since: what lies far away is forgotten, the rest is moved and cut to fit.
    const int64_t x = ReadPixels(element, u"windowposx", 0),
                  y = ReadPixels(element, u"windowposy", position.y);
    const EkPoint corner{int(x), int(y)};
    const EkRect area = EkWindows::Get().GetSystem()->GetWorkArea(&corner);
    const int areaWidth = area.GetWidth(), areaHeight = area.GetHeight();
    const int64_t left = x - area.x1, top = y - area.y1;
    if (left < -areaWidth || top < -areaHeight || left + width > 2 * areaWidth ||
        top + height > 2 * areaHeight)
        return;
    width = std::min<int64_t>(width, areaWidth);
    height = std::min<int64_t>(height, areaHeight);
    Change(size, EkPoint{int(width), int(height)});
    const EkPoint shown = GetShownSize();
    SetWindowRect(EkRect::FromSize(area.x1 + int(std::clamp<int64_t>(left, 0, areaWidth - width)),
                                   area.y1 + int(std::clamp<int64_t>(top, 0, areaHeight - height)), shown.x,
                                   shown.y));
    window->positionRestored = true;
}

// Empty for windows that remember nothing: menus, and those without an id of their own.
EkString EkControl::GetStateFilePath() const {
    const EkString& folder = EkWindows::Get().stateFolder;
    if (folder.IsEmpty() || id.IsEmpty() || id.IsDigits() || GetWindow().menuWindow) return {};
    return folder + u"/" + EkFile::MakeFileName(id) + u".winstate";
}

bool EkControl::SaveWindowState() {
    const EkString path = GetStateFilePath();
    if (path.IsEmpty()) return false;
    try {
        EkXMLItem state(u"ControlState");
        StoreState(state);
        EkFile::CreatePath(EkWindows::Get().stateFolder);
        state.SaveToFile(path, EkXMLLayout::Compact);
        return true;
    } catch (const EkException&) { // a full disk doesn't keep a window from closing
        return false;
    }
}

bool EkControl::LoadWindowState() {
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
