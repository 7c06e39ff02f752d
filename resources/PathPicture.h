#pragma once

#include "foundation/EkString.h"
#include "graphics/EkBitmap.h"

// A line of a list of pictures: a name, fields, and the shapes, separated by '|'. Shapes are separated by
// ';':
//
//     s2 M4 4 L12 12     a stroke, 2 pixels wide (1.5 without a number)
//     f O8 8 6.2         a filled area
//     t 10               a text in the middle, in the bold font
//     #E2BC3F            the colour from here on; eight digits end with alpha
//
// Paths know M L H V C Z as in SVG (absolute), O x y radius for a circle and R x y width height radius for a
// rounded rectangle.
struct PathPicture {
    EkString name;
    EkPoint size, hotSpot;
    EkString shapes;

    enum class Edge {
        None,
        Halo,   // faint and dark, so that light icons stay visible on light buttons
        Outline // black, and every pixel opaque or transparent: for pointers
    };
    EkBitmap Draw(Edge edge) const;
};
