#pragma once

#include "foundation/EkEnumNameTable.h"

#include <cstdint>

// How a colour or a picture combines with the pixels that are there. Every drawing operation takes one.
enum class EkColorOp : int32_t {
    None,
    Alphablend,
    Modulate,
    Copy,
    Overlay, // like Alphablend, but alpha grows: for drawing into transparent pictures
    Color,
    Invert,
    Add,
    Subtract,
    Lighten,
    Darken,
    Difference,
    IncContrast,
    DecContrast,
    LightenByContrast,
    DarkenByContrast,
    AddAndOverflow,
};

// Their names as they stand in style files. An empty text means Alphablend, an unknown word throws.
extern const EkEnumNameTable colorOpNames;

inline EkColorOp ParseColorOp(std::u16string_view text) { return EkColorOp(colorOpNames.Parse(text)); }
