#pragma once

#include "gui/x11/Display.h"

#include <string_view>
#include <vector>

// What copying and dragging between programs have in common: data lies in properties of windows.

xcb_atom_t InternAtom(xcb_connection_t* connection, std::string_view name);

constexpr size_t largestTransfer = 16 << 20; // bytes

// `take` removes it, which tells the other program that we have it. More than the largest transfer is cut,
// and not removed.
std::vector<uint8_t> ReadProperty(xcb_connection_t* connection, xcb_window_t window, xcb_atom_t property,
                                  bool take, xcb_atom_t* type = nullptr);
// Of a property that lists atoms.
std::vector<xcb_atom_t> ToAtoms(const std::vector<uint8_t>& bytes);
