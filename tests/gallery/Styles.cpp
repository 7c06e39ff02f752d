/*
 * Offers a button for each kind of style window, and a click on it opens that window.
 */
#include "GalleryPage.h"
#include "controls/EkButton.h"
#include "editor/windows/StyleWindow.h"

// Both windows in which the look is changed.
static const GalleryPage
    styles("styles", R"(
<window><vertical><button id="users" text="Style"/><button id="designers" text="Style definition"/></vertical></window>)",
           [](EkWindow& window) {
               const auto bind = [&](std::u16string_view id, StyleWindow::Kind kind) {
                   // The kind is captured by copy because the parameter is gone when the click
                   // comes, while the window is still there and is captured by reference.
                   Find<EkButton>(window, id).OnClick.AddHandler(window, [&window, kind] {
                       ShowStyleWindow(
                           window, window, [](bool) {}, kind);
                   });
               };
               bind(u"users", StyleWindow::ForUsers);
               bind(u"designers", StyleWindow::ForDesigners);
           });
