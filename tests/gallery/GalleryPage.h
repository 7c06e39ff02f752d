#pragma once

#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <initializer_list>

// One page of the gallery: a window from a definition, and in `fill` what has no keyword there. Each group of
// controls has a file of its own:
//
//     static const GalleryPage sliders("sliders", R"(<window><vertical>
//         <tracker id="gain"><value type="volume"/></tracker>
//     </vertical></window>)", [](EkWindow& window) { Find<EkTracker>(window, u"gain").SetEnabled(false); });
class GalleryPage {
  public:
    using Fill = void (*)(EkWindow& window);
    GalleryPage(std::string_view name, std::string_view definition, Fill fill = nullptr);
    // A window of the plug-in, along with whatever it needs.
    using Make = std::shared_ptr<EkWindow> (*)();
    GalleryPage(std::string_view name, Make make);
    // What opens when a user of another page clicks on controls or caption buttons with these ids, one after
    // the other. Only pictures are made of it: whoever sees the gallery clicks there.
    struct Click {
        std::u16string_view id;
        WindowInput::Button button = WindowInput::Left;
    };
    GalleryPage(std::string_view name, std::string_view page, std::initializer_list<Click> clicks);

    std::shared_ptr<EkWindow> MakeWindow() const;
    bool IsOpenedByClicks() const { return !clicks.empty(); }
    // The window that the last click has opened.
    EkWindow& OpenByClicks(EkWindow& first, StubWindowSystem& user) const;
    // In the order of their names.
    static const std::vector<const GalleryPage*>& GetAll();

    const std::string_view name, definition;

  private:
    const Fill fill = nullptr;
    const Make make = nullptr;
    const std::vector<Click> clicks;
};

EkControl& FindControl(EkControl& parent, std::u16string_view id);
template <class Control> Control& Find(EkControl& parent, std::u16string_view id) {
    return dynamic_cast<Control&>(FindControl(parent, id));
}
