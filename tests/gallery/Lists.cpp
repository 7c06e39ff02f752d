/*
 * Puts a menu bar, list boxes, trees and a button with a menu on one page. The definition sets the
 * states to be seen, such as selected, disabled, checked and closed items, and the fill function
 * adds what happens on a click. That handler builds a new menu each time and gives it away to
 * OpenMenu, so nothing of it is kept between clicks.
 */
#include "GalleryPage.h"
#include "controls/EkButton.h"
#include "controls/lists/EkMenu.h"

// Texts with markup of their own are escaped once for the definition: a&lt;b &amp; c is read as
// a<b & c, and &lt;p> in an stml attribute arrives as <p>. The id "menu" is also what the page
// "menu-list" clicks on.
static const GalleryPage lists("lists", R"(
<window>
 <top><menubar id="bar">
  <item text="File"><item text="Open" icon="load" id="1"/><item text="Save" icon="save" id="2"/>
   <item text="Recent"><item text="a&lt;b &amp; c"/><item text="More"><item text="Deeper"/></item></item></item>
  <item text="Edit"><item text="Copy" icon="clipboardcopy"/><item text="Paste" icon="clipboardpaste"/></item>
  <item text="Help"/>
 </menubar></top>
 <bottom><button id="menu" text="Menu"/></bottom>
 <grid columns="3">
  <listbox minclientsizex="150" minvisiblerows="8" selected="2">
   <item text="One"/><item text="Two" icon="save"/><item text="Selected"/><item text="Off" enabled="0"/>
   <item text="Five"/><item text="Six"/><item text="Seven"/><item text="Eight"/><item text="Nine"/>
   <item text="Ten"/>
  </listbox>
  <listbox minclientsizex="150" multiselect="1" itemchecks="1" itemmovable="1">
   <item text="Movable" check="1" selected="1"/><item text="Grayed" check="2"/><item text="Both" selected="1"/>
   <item text="No box" hascheckbox="0"/><item text="Off" enabled="0"/>
  </listbox>
  <listbox minclientsizex="200" itemheight="0" columncount="2">
   <item stml="&lt;p>As high as&lt;p>&lt;b>its contents&lt;/b>"/><item text="Short"/>
   <item text="Short"/><item text="Short"/><item text="Short"/><item text="Short"/><item text="Short"/>
  </listbox>
  <treecontrol minvisiblerows="6" itemchecks="1"><item text="Root"><item text="Bass"><item text="Deep" check="1"/>
   <item text="Flat" selected="1"/></item><item text="Closed" open="0"><item text="x"/></item>
   <item text="Off" enabled="0"/></item></treecontrol>
  <treecontrol showroot="0"><item><item text="Without its root"><item text="A"/><item text="B"/></item>
   <item text="C"/></item></treecontrol>
  <listbox enabled="0"><item text="Disabled"/><item text="Two"/></listbox>
 </grid>
</window>)",
                               [](EkWindow& window) {
                                   EkButton& button = Find<EkButton>(window, u"menu");
                                   // The handler runs after this function has returned. Capturing
                                   // by reference is right all the same, since the name refers to
                                   // the control in the window and not to a local object.
                                   button.OnClick.AddHandler(button, [&button] {
                                       auto menu = std::make_unique<EkMenu>();
                                       menu->AddItem(u"Copy", 1, EkStdIcon::ClipboardCopy);
                                       menu->AddItem(std::make_unique<EkMenuItem>(EkString(u"Title"),
                                                                                  EkString(u"What it does"),
                                                                                  EkStdIcon::Help, 2));
                                       menu->AddSeparator();
                                       // The submenu belongs to the menu, so it is filled through
                                       // a reference while the menu is still held here.
                                       EkMenu& many = menu->AddSubMenu(u"Many");
                                       // Many items, to see how a very long menu is shown. Their
                                       // ids, 0 to 499, include the 1 and 2 used above; the
                                       // callback below ignores the id, but one that acts on it
                                       // would need distinct numbers.
                                       for (int i = 0; i < 500; ++i)
                                           many.AddItem(EkString::FromInteger(i), i);
                                       // Ownership goes to OpenMenu, and the local pointer is null
                                       // from here on.
                                       OpenMenu(std::move(menu), button, button, [](int) {});
                                   });
                               });
