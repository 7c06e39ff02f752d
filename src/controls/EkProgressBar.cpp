/*
 * Holds a value between two ends and paints its share of the way as a centred percentage. The
 * value isn't limited, so the text can go below 0% or above 100%.
 */
#include "controls/EkProgressBar.h"

#include "foundation/EkFormatter.h"
#include "io/EkXMLItem.h"

#include <cmath>

EkProgressBar::EkProgressBar(EkControl* parent, EkString id, double minimum, double maximum)
    : EkControl(parent, std::move(id)), minimum(minimum), maximum(maximum), value(minimum) {
    SetControlType(EkControlType::ProgressBar);
    layoutRatio.y = 0;
    tabStop = false;
    passive = true;
    ApplyDefaultSize();
}

void EkProgressBar::SetValue(double newValue) {
    // An equal value costs no repaint, so callers may report progress as often as they like.
    if (value == newValue) return;
    value = newValue;
    Invalidate();
}

void EkProgressBar::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    // A missing attribute leaves its field as it was.
    for (const auto& [name, field] :
         {std::pair(u"mmin", &minimum), std::pair(u"mmax", &maximum), std::pair(u"value", &value)})
        if (const EkString* const text = element.FindAttribute(name)) *field = TextToReal(*text);
}

void EkProgressBar::Paint(EkDrawer& drawer) {
    // Halves round up, so 0.125 gives 13%. The limits keep the conversion to int defined when a
    // value lies far outside a tiny range.
    const double percent = std::clamp(std::floor(GetProgress() * 100 + 0.5), -1e9, 1e9);
    EkContentDataRef::ConstructText(FormatText(u"{0}%", int(percent)),
                                    EkDrawer::TextCentered | EkDrawer::TextMiddle | EkDrawer::SingleLine)
        ->Draw(drawer, areaRect);
}

void EkProgressBar::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    element.SetAttribute(u"controlname", Translate(u"Progress-bar"));
    element.SetAttribute(u"control",
                         Translate(u"Progressbar shows state during a time consuming operation. The "
                                   u"operation shall finish when the percentage reaches 100%."));
}
