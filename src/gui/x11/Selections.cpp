/*
 * Fetches atoms by name and reads window properties, which carry data between programs. Both
 * requests wait for the server's reply, and a failed one gives no atom or no bytes.
 */
#include "gui/x11/Selections.h"

#include <cstring>

xcb_atom_t InternAtom(xcb_connection_t* connection, std::string_view name) {
    const XcbPointer<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(
        connection, xcb_intern_atom(connection, false, uint16_t(name.size()), name.data()), nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

std::vector<uint8_t> ReadProperty(xcb_connection_t* connection, xcb_window_t window, xcb_atom_t property,
                                  bool take, xcb_atom_t* type) {
    // Lengths count in units of four bytes, so up to 4194305 units are read: one more than the
    // largest transfer holds.
    const XcbPointer<xcb_get_property_reply_t> reply(xcb_get_property_reply(
        connection,
        xcb_get_property(connection, take, window, property, XCB_ATOM_ANY, 0, largestTransfer / 4 + 1),
        nullptr));
    if (!reply) return {};
    if (type) *type = reply->type;
    const auto* const bytes = static_cast<const uint8_t*>(xcb_get_property_value(reply.get()));
    return {bytes, bytes + xcb_get_property_value_length(reply.get())};
}

std::vector<xcb_atom_t> ToAtoms(const std::vector<uint8_t>& bytes) {
    // Only whole atoms count: 10 bytes give two, and the rest is dropped.
    std::vector<xcb_atom_t> atoms(bytes.size() / sizeof(xcb_atom_t));
    std::memcpy(atoms.data(), bytes.data(), atoms.size() * sizeof(xcb_atom_t));
    return atoms;
}
