/*
 * Fills the registry of the XML loader, so that a keyword in a definition leads to a function that
 * makes the control under a given parent. Controls that show a content go through
 * AddContentControl, the two edits have lambdas with their own arguments, and the rest use the
 * registry's AddControl template. The keywords are what XML definitions have to use, so renaming
 * one here breaks the definitions that contain it.
 */
#include "controls/RegisterControls.h"

#include "controls/EkButton.h"
#include "controls/EkCheckBox.h"
#include "controls/EkComboEdit.h"
#include "controls/EkEdit.h"
#include "controls/EkKnob.h"
#include "controls/EkProgressBar.h"
#include "controls/EkScrollBar.h"
#include "controls/EkSplitter.h"
#include "controls/EkSwitcher.h"
#include "controls/EkTabSet.h"
#include "controls/EkTracker.h"
#include "controls/EkZoomer.h"
#include "controls/files/EkFileSelector.h"
#include "controls/lists/EkListBox.h"
#include "controls/lists/EkMenuBar.h"
#include "controls/lists/EkTreeControl.h"
#include "gui/EkXmlLoaderRegistry.h"

namespace {

// Those that show a text or an image, in one line.
template <class Control> void AddContentControl(const EkString& keyword) {
    // The lambda captures nothing, so the registry can keep it after this function has returned.
    EkXmlLoaderRegistry::AddControl(keyword, [](EkControl& parent) {
        // Id and text start empty. The content is there from the start for its flags: in the
        // middle and on a single line.
        return new Control(&parent, {},
                           EkContentDataRef::ConstructText({}, EkDrawer::TextMiddle | EkDrawer::SingleLine));
    });
}

} // namespace

void RegisterControls() {
    using namespace EkXmlLoaderRegistry;
    AddContentControl<EkButton>(u"button");
    AddContentControl<EkRepeaterButton>(u"repeaterbutton");
    AddContentControl<EkCheckBox>(u"checkbox");
    AddControl<EkComboEdit>(u"comboedit");
    AddControl(u"edit", [](EkControl& parent) { return new EkEdit(&parent, {}, {}, true); });
    AddControl(u"multilineedit",
               [](EkControl& parent) { return new EkMultiLineEdit(&parent, {}, {}, true); });
    AddControl<EkTabSet>(u"tabset");
    AddControl<EkSplitter>(u"splitter");
    AddControl<EkZoomer>(u"zoomer");
    AddControl<EkProgressBar>(u"progressbar");
    AddControl<EkScrollBar>(u"scrollbar");
    AddControl<EkTracker>(u"tracker");
    AddControl<EkRotator>(u"rotator");
    AddControl<EkKnob>(u"knob");
    AddControl<EkSwitcher>(u"switcher");
    AddControl<EkListBox>(u"listbox");
    AddControl<EkDirectoryTreeControl>(u"directorytree");
    AddControl<EkFileListBox>(u"filelistbox");
    AddControl<EkFileSelector>(u"fileselector");
    AddControl<EkMenuBar>(u"menubar");
    AddControl<EkTreeControl>(u"treecontrol");
}
