/*
 * Shows the file selector and the directory tree, and lets three buttons open file dialogs and a
 * chooser with a tree. Nothing is done with what the user picks: the callbacks are empty.
 */
#include "GalleryPage.h"

#include "controls/files/EkFileDialog.h"
#include "controls/lists/EkStringListBoxWithTree.h"

static const GalleryPage
    files("files", R"(
<window>
 <top><fileselector minclientsizey="250"/></top>
 <grid columns="4"><directorytree minclientsizex="250" minvisiblerows="6"/><button id="save" text="Save"/>
  <button id="load" text="Load"/><button id="groups" text="Groups"/></grid>
</window>)",
          [](EkWindow& window) {
              const auto open = [&](std::u16string_view id, bool saves) {
                  EkControl& button = FindControl(window, id);
                  // The handler runs when open and its parameters are long gone. It therefore
                  // copies saves and refers to the button itself, not to the local names.
                  button.OnClick.AddHandler(button, [&button, saves] {
                      OpenDialog(std::make_unique<EkFileDialog>(
                                     EkString(u"GalleryFile"), saves, EkString(u"Choose a file"),
                                     EkFileFilters{{u"Pictures", {u"png"}}, {u"All files", {}}}),
                                 button, button, [](EkFileDialog*, int) {});
                  });
              };
              open(u"save", true);
              open(u"load", false);
              EkControl& groups = FindControl(window, u"groups");
              groups.OnClick.AddHandler(groups, [&groups] {
                  auto chooser = std::make_unique<EkStringListBoxWithTreeWindow>(
                      EkString(u"GalleryGroups"), EkString(u"Select parameter"), EkString(u"Global"));
                  // Filled while chooser still owns the window; the move below leaves that pointer
                  // empty.
                  EkStringListBoxWithTree& items = chooser->GetItems();
                  items.AddItem({u"Threshold"}, 0);
                  items.AddItem({u"A", u"B", u"x"}, 1);
                  items.AddItem({u"A", u"C", u"y"}, 2);
                  // 2 is both the position and the number given to the item A, C, y, which lies
                  // one branch deep beside B.
                  items.SelectItem(2);
                  OpenDialog(std::move(chooser), groups, groups, [](EkStringListBoxWithTreeWindow*, int) {});
              });
          });
