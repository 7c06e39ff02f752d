/*
 * Loads a mask at its first request and keeps it in one shared array until FreeMarks empties it.
 */
#include "gui/ControlMarks.h"

#include "foundation/Lasting.h"

#include <MarkMasks.h>

#include <array>

namespace {
using Marks = std::array<EkAlphaMask, 5>;
} // namespace

const EkAlphaMask& GetMark(EkMark mark) {
    // In the order of EkMark, whose value is the index: Backspace is 2, the third entry.
    static constexpr std::span<const uint8_t> files[] = {MarkMasks::kbd, MarkMasks::enter,
                                                         MarkMasks::backspace, MarkMasks::modeshape,
                                                         MarkMasks::modeharmonics};
    EkAlphaMask& loaded = Lasting<Marks>()[size_t(mark)];
    if (loaded.GetWidth() == 0) loaded.LoadFromMemory(files[size_t(mark)]);
    return loaded;
}

void FreeMarks() { Lasting<Marks>() = {}; }
