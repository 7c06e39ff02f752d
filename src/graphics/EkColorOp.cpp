/*
 * Supplies the name table that ParseColorOp reads. The names carry no numbers of their own, so
 * their order must match the enumerators of EkColorOp; a new operator needs its name at the same
 * position.
 */
#include "graphics/EkColorOp.h"

namespace {
constexpr EkString names[] = {u"None",
                              u"Alphablend",
                              u"Modulate",
                              u"Copy",
                              u"Overlay",
                              u"Color",
                              u"Invert",
                              u"Add",
                              u"Subtract",
                              u"Lighten",
                              u"Darken",
                              u"Difference",
                              u"IncContrast",
                              u"DecContrast",
                              u"LightenByContrast",
                              u"DarkenByContrast",
                              u"AddAndOverflow"};
constexpr EkString unknown = u"Invalid EkColorOp identifier to parse ({0}).";
} // namespace

// constinit guarantees constant initialization, so the table is ready before any dynamic
// initializer runs.
constinit const EkEnumNameTable colorOpNames(names, int(EkColorOp::Alphablend), unknown);
