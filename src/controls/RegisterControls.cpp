#include "controls/RegisterControls.h"

#include "controls/EkButton.h"
#include "controls/EkScrollBar.h"
#include "controls/EkTracker.h"
#include "gui/EkXmlLoaderRegistry.h"

namespace {

// Those that show a text or an image, in one line.
template <class Control> void AddContentControl(const EkString& keyword) {
    EkXmlLoaderRegistry::AddControl(keyword, [](EkControl& parent) {
        return new Control(&parent, {},
                           EkContentDataRef::ConstructText({}, EkDrawer::TextMiddle | EkDrawer::SingleLine));
    });
}

} // namespace

void RegisterControls() {
    using namespace EkXmlLoaderRegistry;
    AddContentControl<EkButton>(u"button");
    AddContentControl<EkRepeaterButton>(u"repeaterbutton");
    AddControl<EkScrollBar>(u"scrollbar");
    AddControl<EkTracker>(u"tracker");
}
