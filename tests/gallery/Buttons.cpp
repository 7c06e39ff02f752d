/*
 * Defines three gallery pages that show buttons, check boxes and panels in their various states.
 * Each is a static object that enters itself in the gallery's list when it is constructed. The
 * markup describes what can be written as XML, and the function after it adds to the loaded window
 * what is built in code.
 */
#include "GalleryPage.h"
#include "controls/DialogButtons.h"
#include "controls/EkCheckBox.h"
#include "controls/EkPanelGradient.h"

static const GalleryPage buttons("buttons", R"(
<window>
 <grid columns="3">
  <button text="Normal"/><button text="Switched" switchable="1" switched="1"/><button text="Off" enabled="0"/>
  <button text="Flat" showbackground="0"/>
  <button text="Flat, on" showbackground="0" switchable="1" switched="1"/>
  <button text="Flat, off" showbackground="0" enabled="0"/>
  <button text="Icon" icon="save"/><repeaterbutton text="Repeats"/><button icon="add"/>
 </grid>
</window>)",
                                 [](EkWindow& window) {
                                     auto* const layout = new EkLayoutTop(&window);
                                     layout->AddControl(*new EkButtonWithInfo(&window, u"info", u"Title",
                                                                              u"What happens then.",
                                                                              EkStdIcon::Report));
                                     // The object is gone at the end of this statement, so the
                                     // page relies on what its constructor has done to the window.
                                     EkOkCancelButtons{window};
                                 });

// The value 2 of check goes with threestate and gives the grayed box. The second row repeats the
// first one disabled.
static const GalleryPage checkBoxes("checkboxes", R"(
<window>
 <grid columns="3">
  <checkbox text="Off"/><checkbox text="On" check="1"/><checkbox text="Grayed" threestate="1" check="2"/>
  <checkbox text="Off" enabled="0"/><checkbox text="On" check="1" enabled="0"/>
  <checkbox text="Grayed" threestate="1" check="2" enabled="0"/>
  <checkbox id="one" text="One" check="1"/><checkbox id="other" text="Other"/>
 </grid>
</window>)",
                                    [](EkWindow& window) {
                                        // Static, because this function returns long before a box
                                        // is clicked, and a local group would be gone by then.
                                        static EkCheckBoxGroup group;
                                        // The ids must be the same as in the markup above, where
                                        // the first box starts checked and the second does not.
                                        group.Add(Find<EkCheckBox>(window, u"one"));
                                        group.Add(Find<EkCheckBox>(window, u"other"));
                                        (new EkLayoutBottom(&window))
                                            ->AddControl(*new EkCheckBoxWithInfo(&window, u"info", u"Title",
                                                                                 u"What it is good for.", 1));
                                    });

static const GalleryPage
    panels("panels", R"(
<window>
 <left>
  <panel caption="Panel" minclientsizex="120" minclientsizey="60"/>
  <panel caption="Small" captiontype="small" minclientsizex="120" minclientsizey="60"/>
  <panel caption="Collapsed" collapsable="1" collapsed="1" minclientsizex="120" minclientsizey="60"/>
 </left>
 <left><panel minclientsizex="120" minclientsizey="60"><top><static text="No caption"/></top></panel></left>
</window>)",
           [](EkWindow& window) {
               // Turns plain words into the content object that the gradient panels take as their
               // caption.
               const auto text = [](const EkString& words) {
                   return EkContentDataRef::ConstructText(words, EkDrawer::SingleLine);
               };
               // The markup has been loaded by now, so this column is made after its two left
               // elements.
               auto* const column = new EkLayoutLeft(&window);
               auto* const plain = new EkPanelGradient(&window, u"plain", text(u"Gradient"));
               // Sets both lines to the same entry of the standard colours, which is stored as a
               // number. The red and black panels below keep the lines they come with.
               plain->topLine.index = plain->leftLine.index = int(EkStdColor::Text);
               column->AddControl(*plain);
               column->AddControl(*new EkPanelGradientRed(&window, u"red", text(u"Red")));
               column->AddControl(*new EkPanelGradientBlack(&window, u"black", text(u"Black")));
           });
