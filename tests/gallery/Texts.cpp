/*
 * Shows edit fields in their various states: selected, centred, read-only, disabled, with a hint,
 * with hidden characters, and with several lines that wrap or don't. What depends on the length of
 * a text, or is shared by two fields, is set in the fill function.
 */
#include "GalleryPage.h"
#include "controls/EkEdit.h"
#include "controls/EkKeyboardControl.h"

// Selections are given as positions between characters, counted from zero: 13 to 17 in "Threshold
// of band 3" is the word "band", with the cursor at its end.
static const GalleryPage
    texts("texts", R"(
<window>
 <vertical>
  <container><grid columns="2">
   <static text="One line"/><edit id="line" text="Threshold of band 3"/>
   <static text="Selected"/><edit text="Threshold of band 3" selectionstart="13" selectionend="17" cursorpos="17"/>
   <static text="Longer than its field"/>
   <edit id="long" text="A text that is much longer than the field in which it stands, so that it has to scroll"/>
   <static text="Centred"/><edit text="Centred" centertext="1" selectionstart="0" selectionend="3"/>
   <static text="Password"/><edit text="secret" showchar="●"/>
   <static text="Hint"/><edit id="hint"/>
   <static text="Combo edit"/>
   <comboedit text="48 kHz"><items><item text="44.1 kHz"/><item text="48 kHz"/><item text="96 kHz"/></items></comboedit>
   <static text="Only read"/><edit text="Harvonel Brantel" readonly="1"/>
   <static text="Disabled"/><edit text="Harvonel Brantel" enabled="0"/>
  </grid></container>
  <multilineedit id="wrapped" minclientsizex="260" minclientsizey="80"/>
  <multilineedit id="unwrapped" minclientsizex="260" minclientsizey="80" wraplines="0"/>
 </vertical>
</window>)",
          [](EkWindow& window) {
              // The empty line counts as the second paragraph, hence the "third" in the text. The
              // final line break leaves an empty line at the end.
              const EkString text = u"Words go to the next line when they don't fit into this one, which is "
                                    u"the case here and there.\n\nThis is the third paragraph,\nthe fourth\n"
                                    u"and the fifth one.\n";
              for (const char16_t* const id : {u"wrapped", u"unwrapped"}) {
                  auto& edit = Find<EkEdit>(window, id);
                  edit.SetText(text);
                  // With a line break counted as one character, this runs from behind "one,"
                  // across the empty paragraph to the "th" of "third", so the selection covers
                  // several lines in both fields. A change of the text moves these ends.
                  edit.SetSelection(60, 110);
              }
              auto& line = Find<EkEdit>(window, u"long");
              // The length is the position behind the last character, so the field has to scroll
              // to the end of its text.
              line.SetCursor(line.GetText().GetLength());
              // This field has no text in the definition, which leaves room for the hint.
              Find<EkEdit>(window, u"hint").SetHintText(u"Search presets");
          });

static const GalleryPage keyboards("keyboards", "<window><vertical/></window>", [](EkWindow& window) {
    auto* const edit = new EkEdit(&window, u"edit", u"The text. ");
    edit->SetCursor(edit->GetText().GetLength());
    window.layouts.back()->AddControl(*edit);
    // The edit creates this keyboard itself, so there is no target to set here.
    window.layouts.back()->AddControl(edit->CreateKeyboard(window));
    auto* const hexadecimal =
        new EkKeyboardControl(&window, u"hexadecimal", EkCharFilter::IntegerHexaFilter, true);
    // A keyboard constructed directly has to be told where its characters go. Both keyboards write
    // to the same edit.
    hexadecimal->target = edit;
    window.layouts.back()->AddControl(*hexadecimal);
});
