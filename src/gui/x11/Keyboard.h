#pragma once

#include "gui/x11/Display.h"

#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon.h>

#include <string>

// What keys mean in the layout that the user has chosen.
class Keyboard {
  public:
    // Null where the server lacks the keyboard extension.
    static std::unique_ptr<Keyboard> Create(Display& display);
    ~Keyboard();
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    // An EkKey; letters of other scripts count as the Latin letter on the same key.
    uint32_t GetKey(xkb_keycode_t code, uint16_t state);
    // The characters that a press types; dead keys wait for the next one.
    std::u16string GetText(xkb_keycode_t code, uint16_t state);
    // When the event says that the layout has changed.
    void OnEvent(const xcb_generic_event_t& event);

  private:
    explicit Keyboard(Display& display) : display(display) {}
    bool Load();
    void SetState(uint16_t state);

    Display& display;
    uint8_t firstEvent = 0;
    xkb_context* context = nullptr;
    xkb_keymap* keymap = nullptr;
    xkb_state* state = nullptr;
    xkb_compose_table* composeTable = nullptr;
    xkb_compose_state* composing = nullptr;
};
