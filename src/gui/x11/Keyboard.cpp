/*
 * Translates X11 key codes and state words into key numbers and typed text by means of xkbcommon.
 * Create sets up the extension, loads the keymap and prepares dead keys; OnEvent loads the keymap
 * again when the layout changes. GetKey and GetText each put the event's modifiers and layout into
 * the shared `state` first, so neither depends on the call before. GetText also moves the compose
 * sequence on, so it must be called once for each press, in order.
 */
#include "gui/x11/Keyboard.h"

#include "foundation/EkString.h"
#include "gui/EkSystemEvent.h"

#include <xkbcommon/xkbcommon-keysyms.h>
#include <xkbcommon/xkbcommon-x11.h>

// The header of the extension names a member "explicit".
#define explicit explicit_
#include <xcb/xkb.h>
#undef explicit

#include <algorithm>

namespace {

// Several symbols may lead to one key: left and right Shift count as the same, and a keypad key
// without Num Lock equals its twin in the cursor block.
struct Named {
    xkb_keysym_t symbol;
    uint32_t key;
};

// Keys that type no letter.
constexpr Named namedKeys[] = {
    {XKB_KEY_BackSpace, EkKey::Back},
    {XKB_KEY_Tab, EkKey::Tab},
    {XKB_KEY_ISO_Left_Tab, EkKey::Tab},
    {XKB_KEY_Clear, EkKey::Clear},
    {XKB_KEY_KP_Begin, EkKey::Clear},
    {XKB_KEY_Return, EkKey::Return},
    {XKB_KEY_KP_Enter, EkKey::Return},
    {XKB_KEY_Pause, EkKey::Pause},
    {XKB_KEY_Caps_Lock, EkKey::CapsLock},
    {XKB_KEY_Escape, EkKey::Escape},
    {XKB_KEY_space, EkKey::Space},
    {XKB_KEY_KP_Space, EkKey::Space},
    {XKB_KEY_Prior, EkKey::PageUp},
    {XKB_KEY_KP_Prior, EkKey::PageUp},
    {XKB_KEY_Next, EkKey::PageDown},
    {XKB_KEY_KP_Next, EkKey::PageDown},
    {XKB_KEY_End, EkKey::End},
    {XKB_KEY_KP_End, EkKey::End},
    {XKB_KEY_Home, EkKey::Home},
    {XKB_KEY_KP_Home, EkKey::Home},
    {XKB_KEY_Left, EkKey::Left},
    {XKB_KEY_KP_Left, EkKey::Left},
    {XKB_KEY_Up, EkKey::Up},
    {XKB_KEY_KP_Up, EkKey::Up},
    {XKB_KEY_Right, EkKey::Right},
    {XKB_KEY_KP_Right, EkKey::Right},
    {XKB_KEY_Down, EkKey::Down},
    {XKB_KEY_KP_Down, EkKey::Down},
    {XKB_KEY_Print, EkKey::Print},
    {XKB_KEY_Insert, EkKey::Insert},
    {XKB_KEY_KP_Insert, EkKey::Insert},
    {XKB_KEY_Delete, EkKey::Delete},
    {XKB_KEY_KP_Delete, EkKey::Delete},
    {XKB_KEY_Super_L, EkKey::LeftWindows},
    {XKB_KEY_Super_R, EkKey::RightWindows},
    {XKB_KEY_Menu, EkKey::Menu},
    {XKB_KEY_KP_Multiply, EkKey::Multiply},
    {XKB_KEY_KP_Add, EkKey::Add},
    {XKB_KEY_KP_Separator, EkKey::Separator},
    {XKB_KEY_KP_Subtract, EkKey::Subtract},
    {XKB_KEY_KP_Decimal, EkKey::Decimal},
    {XKB_KEY_KP_Divide, EkKey::Divide},
    {XKB_KEY_Num_Lock, EkKey::NumLock},
    {XKB_KEY_Scroll_Lock, EkKey::ScrollLock},
    {XKB_KEY_Shift_L, EkKey::Shift},
    {XKB_KEY_Shift_R, EkKey::Shift},
    {XKB_KEY_Control_L, EkKey::Control},
    {XKB_KEY_Control_R, EkKey::Control},
    {XKB_KEY_Alt_L, EkKey::Alt},
    {XKB_KEY_Alt_R, EkKey::Alt},
};

// Returns 0 for a symbol without an entry, which GetKey takes as the sign to look further. The
// sums rely on function keys and keypad digits having consecutive numbers in both sets:
// XKB_KEY_KP_7 gives Numpad0 + 7.
uint32_t FindNamed(xkb_keysym_t symbol) {
    if (symbol >= XKB_KEY_F1 && symbol <= XKB_KEY_F24) return EkKey::F1 + symbol - XKB_KEY_F1;
    if (symbol >= XKB_KEY_KP_0 && symbol <= XKB_KEY_KP_9) return EkKey::Numpad0 + symbol - XKB_KEY_KP_0;
    const auto found = std::find_if(std::begin(namedKeys), std::end(namedKeys),
                                    [=](const Named& named) { return named.symbol == symbol; });
    return found == std::end(namedKeys) ? 0 : found->key;
}

// Keys that count by what is printed on them.
uint32_t FindPrinted(xkb_keysym_t symbol) {
    // Only small letters are looked for, since GetKey passes what a key gives on level 0: "q"
    // becomes 'Q'.
    if (symbol >= XKB_KEY_a && symbol <= XKB_KEY_z) return symbol - XKB_KEY_a + 'A';
    switch (symbol) {
    // One key with either sign on it: US keyboards have "=" there without Shift, German ones have
    // "+" on a key of its own.
    case XKB_KEY_plus:
    case XKB_KEY_equal:
        return EkKey::Plus;
    case XKB_KEY_minus:
        return EkKey::Minus;
    case XKB_KEY_comma:
        return EkKey::Comma;
    case XKB_KEY_period:
        return EkKey::Period;
    default:
        return 0;
    }
}

bool IsDigit(xkb_keysym_t symbol) { return symbol >= XKB_KEY_0 && symbol <= XKB_KEY_9; }

// What stands on each key of a US keyboard. `code` is that of X11.
uint32_t FindByPlace(xkb_keycode_t code) {
    using namespace EkKey;
    static constexpr uint32_t digits[] = {'1', '2', '3', '4', '5', '6', '7', '8', '9', '0', Minus, Plus};
    static constexpr uint32_t upper[] = {'Q', 'W', 'E', 'R', 'T',         'Y',
                                         'U', 'I', 'O', 'P', OpenBracket, CloseBracket};
    static constexpr uint32_t middle[] = {'A', 'S', 'D', 'F',       'G',   'H',
                                          'J', 'K', 'L', Semicolon, Quote, Backquote};
    static constexpr uint32_t lower[] = {Backslash, 'Z', 'X', 'C', 'V', 'B', 'N', 'M', Comma, Period, Slash};
    const auto find = [&](const auto& row, xkb_keycode_t first) {
        // The first test also keeps the unsigned difference from wrapping. Code 25 in the upper
        // row is at 25 - 24 = 1, which is 'W'.
        return code >= first && code - first < std::size(row) ? row[code - first] : 0;
    };
    // The rows cover codes 10 to 21, 24 to 35, 38 to 49 and 51 to 61. As they don't overlap, at
    // most one part is not 0, and joining them by bits picks it.
    const uint32_t key = find(digits, 10) | find(upper, 24) | find(middle, 38) | find(lower, 51);
    return code == 94 ? uint32_t(Less) : key; // the key that US keyboards lack
}

} // namespace

// Null if the extension or a keymap can't be had. Missing compose data is no reason to fail:
// GetText then types without dead keys.
std::unique_ptr<Keyboard> Keyboard::Create(Display& display) {
    std::unique_ptr<Keyboard> keyboard(new Keyboard(display));
    xcb_connection_t* const connection = display.connection;
    if (!xkb_x11_setup_xkb_extension(connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                     XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr,
                                     &keyboard->firstEvent, nullptr))
        return nullptr;
    keyboard->context = xkb_context_new(XKB_CONTEXT_NO_FLAGS);
    if (!keyboard->context || !keyboard->Load()) return nullptr;

    // While a key is held, only presses repeat.
    const uint32_t flag = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    // Otherwise X reports a held key as pairs of release and press. The reply is fetched only to
    // be freed.
    XcbPointer<xcb_xkb_per_client_flags_reply_t>(xcb_xkb_per_client_flags_reply(
        connection, xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD, flag, flag, 0, 0, 0),
        nullptr));
    const uint16_t layouts = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, layouts, 0, layouts, 0xFF, 0xFF, nullptr);

    const char* locale = nullptr;
    // The first variable that is set and not empty wins. With LC_ALL empty and LC_CTYPE unset,
    // LANG decides.
    for (const char* const name : {"LC_ALL", "LC_CTYPE", "LANG"})
        if (!locale || !*locale) locale = std::getenv(name);
    keyboard->composeTable = xkb_compose_table_new_from_locale(
        keyboard->context, locale && *locale ? locale : "C", XKB_COMPOSE_COMPILE_NO_FLAGS);
    if (keyboard->composeTable)
        keyboard->composing = xkb_compose_state_new(keyboard->composeTable, XKB_COMPOSE_STATE_NO_FLAGS);
    return keyboard;
}

// The unref functions of xkbcommon do nothing for null, so no part needs a test of its own.
Keyboard::~Keyboard() {
    xkb_compose_state_unref(composing);
    xkb_compose_table_unref(composeTable);
    xkb_state_unref(state);
    xkb_keymap_unref(keymap);
    xkb_context_unref(context);
}

// What fails leaves the old layout.
bool Keyboard::Load() {
    const int device = xkb_x11_get_core_keyboard_device_id(display.connection);
    xkb_keymap* const map = device < 0 ? nullptr
                                       : xkb_x11_keymap_new_from_device(context, display.connection, device,
                                                                        XKB_KEYMAP_COMPILE_NO_FLAGS);
    // True if an earlier keymap is still there to work with, false on the first load, at which
    // Create gives up.
    if (!map) return keymap;
    // A state is bound to its keymap, so both are replaced together. The modifiers it held need no
    // saving, because SetState writes them before each use.
    xkb_state_unref(state);
    xkb_keymap_unref(keymap);
    keymap = map;
    state = xkb_state_new(keymap);
    return state;
}

void Keyboard::OnEvent(const xcb_generic_event_t& event) {
    // All events of the extension share this one number, so the kind has to be told apart below.
    if ((event.response_type & 0x7F) != firstEvent) return;
    // The second byte is the kind of event.
    if (event.pad0 == XCB_XKB_NEW_KEYBOARD_NOTIFY || event.pad0 == XCB_XKB_MAP_NOTIFY) Load();
}

// The state word of an event holds modifiers and layout.
void Keyboard::SetState(uint16_t word) {
    // Bits 0 to 7 are the modifiers and bits 13 and 14 the layout; the mouse buttons between them
    // are left out. 0x2001 means Shift in the second layout. The word holds the effective
    // modifiers, so they can all be passed as pressed, with none latched or locked.
    xkb_state_update_mask(state, word & 0xFF, 0, 0, 0, 0, (word >> 13) & 3);
}

// Looks in four steps, and the first hit counts: named keys under the present modifiers, digits of
// the upper row, what is printed on the key in any layout, and its place on a US keyboard. The
// result is 0 if none of them knows the key.
uint32_t Keyboard::GetKey(xkb_keycode_t code, uint16_t word) {
    SetState(word);
    if (const uint32_t named = FindNamed(xkb_state_key_get_one_sym(state, code))) return named;
    const xkb_layout_index_t count = xkb_keymap_num_layouts_for_key(keymap, code), present = (word >> 13) & 3;
    const auto forSymbols = [&](auto&& use) {
        // With two layouts and the second one present, the order is 1, 0, 1; the repetition
        // changes nothing. The other layouts matter for shortcuts: where a Russian one is active
        // beside a US one, Cyrillic letters match nothing, and the US letter of the key is found.
        for (xkb_layout_index_t i = 0; i <= count; ++i) {
            const xkb_layout_index_t layout = i == 0 ? present : i - 1; // the present one first
            // A key may have fewer layouts than the present number suggests, or none at all.
            if (layout >= count) continue;
            const int levels = int(xkb_keymap_num_levels_for_key(keymap, code, layout));
            for (int level = 0; level < levels; ++level) {
                const xkb_keysym_t* symbols = nullptr;
                // Levels with no symbol or with several are passed over.
                if (xkb_keymap_key_get_syms_by_level(keymap, code, layout, xkb_level_index_t(level),
                                                     &symbols) == 1)
                    if (const uint32_t key = use(*symbols, level)) return key;
            }
        }
        return uint32_t(0);
    };
    // The upper row has digits on any level: the French type them with Shift.
    constexpr xkb_keycode_t firstDigit = 10, lastDigit = 19;
    // This must come before the printed signs: on a French keyboard code 15 has "-" without Shift
    // and "6" with it, and would otherwise count as Minus. Symbols of digits have the values of
    // their characters, so they serve as key numbers directly.
    if (code >= firstDigit && code <= lastDigit)
        if (const uint32_t digit =
                forSymbols([](xkb_keysym_t symbol, int) { return IsDigit(symbol) ? symbol : 0; }))
            return digit;
    const uint32_t known =
        forSymbols([](xkb_keysym_t symbol, int level) { return level == 0 ? FindPrinted(symbol) : 0; });
    // Brackets, quotes and the semicolon are unknown to FindPrinted and end up here: code 47 is
    // Semicolon in any layout that has none of the known signs on it.
    return known ? known : FindByPlace(code);
}

// Returns an empty string when the press types nothing, which includes a dead key that waits for
// its letter.
std::u16string Keyboard::GetText(xkb_keycode_t code, uint16_t word) {
    SetState(word);
    // Alt Gr, which is neither of them, types.
    if (word & (XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1)) return {};
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state, code);
    if (symbol == XKB_KEY_Delete || symbol == XKB_KEY_KP_Delete) return {}; // types character 127
    // Modifiers such as Shift are not accepted by the sequence and leave it as it is, so an acute
    // accent followed by Shift and "e" still gives one capital letter.
    if (composing && xkb_compose_state_feed(composing, symbol) == XKB_COMPOSE_FEED_ACCEPTED) {
        char composed[64];
        switch (xkb_compose_state_get_status(composing)) {
        case XKB_COMPOSE_COMPOSED:
            xkb_compose_state_get_utf8(composing, composed, sizeof composed);
            xkb_compose_state_reset(composing);
            return std::u16string(EkString::FromUTF8(composed).View());
        case XKB_COMPOSE_COMPOSING:
            return {};
        // The accent and the key that doesn't go with it both type nothing; the next press starts
        // anew.
        case XKB_COMPOSE_CANCELLED:
            xkb_compose_state_reset(composing);
            return {};
        case XKB_COMPOSE_NOTHING:
            break;
        }
    }
    char typed[16];
    // Reached by keys outside a sequence. Control characters come through here as well, such as 13
    // for Return and 8 for BackSpace; keys without a character give an empty text.
    xkb_state_key_get_utf8(state, code, typed, sizeof typed);
    return std::u16string(EkString::FromUTF8(typed).View());
}
