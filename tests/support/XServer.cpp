/*
 * Runs a private X server, with a window manager if wanted, and opens a window in it that plays
 * the host. The XServer constructor starts the processes and puts the display into the
 * environment, where the tools and every later connection find it; a HostWindow therefore needs a
 * running server first. HostWindow has a connection of its own and uses round trips to be sure
 * that the server has dealt with its requests. Input is made with xdotool, and results are read
 * back as pixels, focus and key events.
 */
#include "support/XServer.h"

#include "support/Becomes.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <xcb/xcb.h>
#include <xcb/xfixes.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <thread>

namespace {

// Ends with the test, however that ends.
int Start(const std::vector<const char*>& command) {
    // If fork fails, the -1 is returned like a process number, and End passes over it.
    const int parent = getpid(), child = fork();
    if (child != 0) return child;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    // The parent may have died before prctl was called; the signal would then never come.
    if (getppid() != parent) _exit(1);
    // Keeps the chatter of the programs out of the test's output.
    const int nothing = open("/dev/null", O_RDWR);
    dup2(nothing, 1);
    dup2(nothing, 2);
    execvp(command[0], const_cast<char* const*>(command.data()));
    // Reached only if the program could not be started. Unlike exit, it doesn't run the handlers
    // or flush the buffers copied from the test.
    _exit(127);
}

void End(int& process) {
    // Negative numbers must not reach kill: -1 would signal every process it may.
    if (process <= 0) return;
    kill(process, SIGTERM); // it removes its files
    // Collects the finished process, which would otherwise stay as a zombie. The zero below makes
    // a second call do nothing.
    waitpid(process, nullptr, 0);
    process = 0;
}

// Replies of xcb come from malloc and belong to the caller. A null reply is allowed, and nothing
// is freed then.
template <class Reply> std::unique_ptr<Reply, void (*)(void*)> Own(Reply* reply) {
    return {reply, std::free};
}

} // namespace

XServer::XServer(WindowManager wanted) {
    int answer[2];
    if (pipe(answer) != 0) throw std::runtime_error("no pipe");
    // Only the writing end is for the server, which gets its number on the command line.
    fcntl(answer[0], F_SETFD, FD_CLOEXEC);
    const std::string descriptor = std::to_string(answer[1]);
    server = Start({"Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", "1280x1024x24", "-nolisten",
                    "tcp", "-noreset", nullptr});
    // With this copy open, the loop below would wait for ever if the server died without writing.
    close(answer[1]);
    // It ends when the line can't be written to its end.
    std::string display = ":";
    for (char character = 0; read(answer[0], &character, 1) == 1 && character != '\n';) display += character;
    close(answer[0]);
    // The server writes just the number: 42 gives ":42". A lone colon means that it ended without
    // an answer.
    if (display.size() < 2) throw std::runtime_error("Xvfb did not start");
    setenv("DISPLAY", display.c_str(), 1);
    if (wanted == None) return;
    manager = Start({"openbox", "--sm-disable", nullptr});
    const auto isThere = [] {
        // A window manager that is ready has put the id of a window, written with 0x, into this
        // property of the root.
        return std::system("xprop -root _NET_SUPPORTING_WM_CHECK 2>/dev/null | grep -q 0x") == 0;
    };
    if (!Becomes(isThere, [] {})) throw std::runtime_error("no openbox");
}

void XServer::Kill() {
    // The manager is a client of the server and goes first, while its display still exists.
    End(manager);
    End(server);
    unsetenv("DISPLAY"); // the next server may take its number
}

void XServer::Do(const std::string& actions) {
    if (std::system(("xdotool " + actions).c_str()) != 0) throw std::runtime_error("xdotool " + actions);
}

std::string XServer::Ask(const std::string& command) {
    std::string answer;
    FILE* const pipe = popen(command.c_str(), "r");
    // An int, so that the byte 0xFF isn't taken for the end. The answer keeps its last line break
    // and is empty if the command could not be started.
    for (int character; pipe && (character = std::fgetc(pipe)) != EOF;) answer += char(character);
    if (pipe) pclose(pipe);
    return answer;
}

HostWindow::HostWindow(int x, int y, int width, int height) : connection(xcb_connect(nullptr, nullptr)) {
    if (xcb_connection_has_error(connection)) throw std::runtime_error("no X server");
    const xcb_screen_t* const screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
    root = screen->root;
    id = xcb_generate_id(connection);
    // The values must follow the order of the bits in the mask: background first, then events.
    const uint32_t values[] = {0xFFD0D0D0, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE |
                                               XCB_EVENT_MASK_STRUCTURE_NOTIFY};
    xcb_create_window(connection, XCB_COPY_FROM_PARENT, id, root, int16_t(x), int16_t(y), uint16_t(width),
                      uint16_t(height), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                      XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK, values);
    // A place that the user chose, of the contents and not of the frame around them.
    constexpr uint32_t userPosition = 1, gravity = 512, staticGravity = 10;
    // The layout of WM_NORMAL_HINTS: flags first, then the position, and gravity as the last of 18
    // numbers. A field counts only if its flag is set.
    const uint32_t hints[18] = {
        userPosition | gravity, uint32_t(x), uint32_t(y), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
        staticGravity};
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_NORMAL_HINTS,
                        XCB_ATOM_WM_SIZE_HINTS, 32, 18, hints);
    // A window manager that is still starting may miss the request.
    for (int attempts = 0; !IsReady(); ++attempts) {
        // Asked again every 20 rounds, which is about every 200 milliseconds.
        if (attempts % 20 == 0) xcb_map_window(connection, id);
        Synchronise();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

// On the screen, and with the keyboard if a window manager gives it.
bool HostWindow::IsReady() {
    const auto attributes =
        Own(xcb_get_window_attributes_reply(connection, xcb_get_window_attributes(connection, id), nullptr));
    const auto focus = Own(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    const auto selected = Own(
        xcb_get_window_attributes_reply(connection, xcb_get_window_attributes(connection, root), nullptr));
    // Only one client at a time may select this on the root, and that is the window manager.
    // Without one nobody hands out the focus, so being visible is enough.
    const bool isManaged = selected->all_event_masks & XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
    return attributes->map_state == XCB_MAP_STATE_VIEWABLE && (!isManaged || focus->focus == id);
}

// The server destroys what windows are left when their connection closes.
HostWindow::~HostWindow() { xcb_disconnect(connection); }

void HostWindow::Synchronise() {
    // Requests are handled in order, so once this reply is here all earlier ones are done. The
    // reply itself doesn't matter.
    std::free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
}

void HostWindow::Resize(int width, int height) {
    const uint32_t values[] = {uint32_t(width), uint32_t(height)};
    xcb_configure_window(connection, id, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
    Synchronise();
}

void HostWindow::Destroy() {
    // Windows that others have put inside go with it.
    xcb_destroy_window(connection, id);
    Synchronise();
}

std::vector<uint32_t> HostWindow::GetScreen(int x, int y, int width, int height) {
    xcb_get_image_reply_t* const image =
        xcb_get_image_reply(connection,
                            xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, root, int16_t(x), int16_t(y),
                                          uint16_t(width), uint16_t(height), 0xFFFFFFFF),
                            nullptr);
    // The server refuses an area that reaches beyond the screen, and there is no image then.
    if (!image) throw std::runtime_error("no picture of the screen");
    const auto* const pixels = reinterpret_cast<const uint32_t*>(xcb_get_image_data(image));
    std::vector<uint32_t> result(pixels, pixels + width * height);
    std::free(image);
    // The top byte carries no colour: the window's background 0xFFD0D0D0 is compared as 0xD0D0D0.
    for (uint32_t& pixel : result) pixel &= 0xFFFFFF;
    return result;
}

std::vector<uint32_t> HostWindow::GetPointer() {
    // XFixes wants the version agreed on before any other request of a client.
    Own(xcb_xfixes_query_version_reply(connection, xcb_xfixes_query_version(connection, 4, 0), nullptr));
    const auto image =
        Own(xcb_xfixes_get_cursor_image_reply(connection, xcb_xfixes_get_cursor_image(connection), nullptr));
    const uint32_t* const pixels = xcb_xfixes_get_cursor_image_cursor_image(image.get());
    return {pixels, pixels + image->width * image->height};
}

bool HostWindow::HasFocusInside() {
    const auto focus = Own(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    const auto tree =
        Own(xcb_query_tree_reply(connection, xcb_query_tree(connection, focus->focus), nullptr));
    // True only if the focus is on a direct child. When nothing has the focus there is no tree,
    // and the answer is false.
    return tree && tree->parent == id;
}

std::vector<int> HostWindow::TakeKeys() {
    // Fetches the events that the server has already sent, which might otherwise be missed.
    Synchronise();
    std::vector<int> keys;
    while (xcb_generic_event_t* const event = xcb_poll_for_event(connection)) {
        // The top bit only marks events sent by another client. A press of key 38 gives 38, its
        // release -38; other events are dropped.
        const int type = event->response_type & 0x7F;
        const int code = reinterpret_cast<xcb_key_press_event_t*>(event)->detail;
        if (type == XCB_KEY_PRESS) keys.push_back(code);
        if (type == XCB_KEY_RELEASE) keys.push_back(-code);
        std::free(event);
    }
    return keys;
}
