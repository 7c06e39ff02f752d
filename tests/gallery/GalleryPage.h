#pragma once

#include "gui/EkWindow.h"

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

    std::shared_ptr<EkWindow> MakeWindow() const;
    // In the order of their names.
    static const std::vector<const GalleryPage*>& GetAll();

    const std::string_view name, definition;

  private:
    const Fill fill = nullptr;
    const Make make = nullptr;
};

EkControl& FindControl(EkControl& parent, std::u16string_view id);
template <class Control> Control& Find(EkControl& parent, std::u16string_view id) {
    return dynamic_cast<Control&>(FindControl(parent, id));
}
