/*
 * Lets the user point out a direction by clicking or dragging, and shows it as a line from the
 * centre of a circle. The mouse, XML, a saved state and a new binding all go through SetVector,
 * which brings the vector to length 1 and asks for a repaint. The vector is the control's own or a
 * variable of the owner, and that decides whether it is saved with the window. Only the mouse
 * posts a change event.
 */
#include "graphs/EkVector2DEditor.h"

#include "controls/StoreTypeHelp.h"
#include "values/EkUnit.h"

#include <cmath>

EkVector2DEditor::EkVector2DEditor(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
    layoutRatio = {};
    ApplyDefaultSize();
}

void EkVector2DEditor::SetVector(EkPointF direction) {
    // Infinite or NaN input leaves the old vector in place. A zero vector is stored as it is,
    // since it can't be divided by its length.
    const double length = std::hypot(direction.x, direction.y);
    if (!std::isfinite(length)) return;
    if (length > 0) direction = {direction.x / length, direction.y / length};
    *vector = direction;
    Invalidate();
}

void EkVector2DEditor::BindVector(EkPointF* direction) {
    vector = direction ? direction : &own;
    // Writes back to the variable just bound, so the owner's own value is brought to length 1.
    SetVector(*vector);
}

bool EkVector2DEditor::OnSystemEvent(const EkSystemEvent& event) {
    if (event.type != EkSystemEvent::LeftButtonDown && event.type != EkSystemEvent::MouseMove)
        return EkControl::OnSystemEvent(event);
    if (!IsLeftDown()) return true;
    const EkPoint way = GetPoint(event) - GetCenter();
    // Pixels grow downwards: a click 30 right of and 40 above the centre gives (30, -40), which
    // growsUpwards turns into (30, 40), stored as (0.6, 0.8).
    SetVector({double(way.x), double(growsUpwards ? -way.y : way.y)});
    PostChangeEvent();
    return true;
}

void EkVector2DEditor::Paint(EkDrawer& drawer) {
    const EkPoint center = GetCenter();
    const int radius = std::min(clientRect.GetWidth(), clientRect.GetHeight()) / 2;
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    const EkColor faint = shape.WithAlpha((shape.alpha + 1) * 120 >> 8);
    drawer.FillCircle(center, 3, faint);
    drawer.Circle(center, radius, faint);
    drawer.MoveTo(center);
    drawer.LineTo(
        {int(center.x + radius * vector->x), int(center.y + (growsUpwards ? -radius : radius) * vector->y)},
        shape);
}

void EkVector2DEditor::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    StoreTypeHelp(element, u"Vector editor",
                  u"Vector editor is a simple control used to specify a 2D vector.",
                  {u"<control>Click/drag using left mouse button</control> to set the vector direction."});
}

void EkVector2DEditor::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    if (const EkString* const text = element.FindAttribute(u"value")) SetVector(TextToRealPoint(*text));
}

bool EkVector2DEditor::StoreState(EkXMLItem& element) {
    const bool stored = EkControl::StoreState(element);
    if (vector != &own) return stored; // the owner's has no place in the window's file
    element.SetAttributeReal(u"x", own.x);
    element.SetAttributeReal(u"y", own.y);
    return true;
}

void EkVector2DEditor::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    const EkString *const x = element.FindAttribute(u"x"), *const y = element.FindAttribute(u"y");
    // Half a vector is ignored, and a bound variable keeps the value that the owner gave it.
    if (vector == &own && x && y) SetVector({TextToReal(*x), TextToReal(*y)});
}
