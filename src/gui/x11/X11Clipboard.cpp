/*
 * Speaks for the CLIPBOARD selection in both directions. What Put stores is claimed on the server
 * and handed out when other programs ask: OnRequest lets Answer write it into their window, and
 * data above largestPiece follows through SendPiece as they take it. What others copied is fetched
 * by a chain that starts by asking for the list of formats and then takes one format after the
 * other: FetchNext asks, OnConverted or OnProperty receives, OnFetched files the result and calls
 * FetchNext again. Events are handled by whichever thread calls in, under the one mutex that
 * guards this state.
 */
#include "gui/x11/X11Clipboard.h"

#include "foundation/EkString.h"
#include "gui/x11/Selections.h"

#include <xcb/xfixes.h>

#include <algorithm>
#include <chrono>

#include <poll.h>

namespace {

constexpr size_t largestPiece = 200'000; // bytes; a server takes messages of 256 KB at least
// The limit for a whole call of Get, however many formats are still to come.
constexpr std::chrono::milliseconds longestWait{500};

// What instances copy for each other.
constexpr std::string_view ownFormats[] = {"EkAudioPluginSettings", "EkMultiBandBandSettings",
                                           "HarvonelMultiParameter", "HarvonelColor", "EqBandSettings"};

} // namespace

std::unique_ptr<SystemClipboard> X11Clipboard::Connect() {
    // xcb_connect returns an object even when it fails, so Init can ask it for the error and the
    // destructor can release it in either case.
    std::unique_ptr<X11Clipboard> clipboard(new X11Clipboard(xcb_connect(nullptr, nullptr)));
    if (!clipboard->Init()) return nullptr;
    return clipboard;
}

X11Clipboard::~X11Clipboard() { xcb_disconnect(connection); }

bool X11Clipboard::Init() {
    if (xcb_connection_has_error(connection)) return false;
    root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    clipboard = InternAtom(connection, "CLIPBOARD");
    targets = InternAtom(connection, "TARGETS");
    pieces = InternAtom(connection, "INCR");
    plainText = InternAtom(connection, "text/plain;charset=utf-8");
    utf8 = GetFormat(text);
    // OnFetched relies on utf8 being in here: it picks another kind of text only when utf8 isn't
    // offered.
    wanted = {utf8};
    // GetFormat locks the mutex, so Init must not hold it.
    for (const std::string_view name : ownFormats) wanted.insert(GetFormat(name));
    window = CreateWindow(0);

    const xcb_query_extension_reply_t* const fixes = xcb_get_extension_data(connection, &xcb_xfixes_id);
    if (!fixes || !fixes->present) return false;
    // XFIXES wants to be told a version before its other requests. The reply is held only to be
    // freed.
    const XcbPointer<xcb_xfixes_query_version_reply_t> version(
        xcb_xfixes_query_version_reply(connection, xcb_xfixes_query_version(connection, 1, 0), nullptr));
    xcb_xfixes_select_selection_input(connection, window, clipboard,
                                      XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER |
                                          XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_WINDOW_DESTROY |
                                          XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_CLIENT_CLOSE);
    // The server decides where an extension's event numbers begin, so this one is known only at
    // run time.
    ownerChanged = uint8_t(fixes->first_event + XCB_XFIXES_SELECTION_NOTIFY);
    return xcb_flush(connection) > 0;
}

xcb_window_t X11Clipboard::CreateWindow(uint32_t events) {
    const xcb_window_t id = xcb_generate_id(connection);
    // An input-only window must have depth 0 and no border. It merely carries properties and
    // ownership.
    xcb_create_window(connection, 0, id, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, 0,
                      XCB_CW_EVENT_MASK, &events);
    return id;
}

uint32_t X11Clipboard::GetFormat(std::string_view name) {
    const std::lock_guard guard(mutex);
    const auto [place, isNew] = formats.try_emplace(std::string(name), xcb_atom_t(XCB_ATOM_NONE));
    if (isNew) {
        place->second = InternAtom(connection, name);
        HandleEvents(); // while the answer came, events may have come that wake nobody any more
    }
    return place->second;
}

int X11Clipboard::GetDescriptor() {
    return xcb_connection_has_error(connection) ? -1 : xcb_get_file_descriptor(connection);
}

void X11Clipboard::Serve() {
    const std::lock_guard guard(mutex);
    HandleEvents();
}

void X11Clipboard::HandleEvents() {
    while (const XcbPointer<xcb_generic_event_t> event{xcb_poll_for_event(connection)}) Handle(*event);
    // The handlers only queue their answers, so without this the other programs would go on
    // waiting.
    xcb_flush(connection);
}

void X11Clipboard::Handle(const xcb_generic_event_t& event) {
    // The top bit marks events sent by another client, as the news of a finished conversion is:
    // 159 becomes 31, XCB_SELECTION_NOTIFY.
    const uint8_t type = event.response_type & 0x7F;
    if (type == XCB_SELECTION_REQUEST) {
        OnRequest(reinterpret_cast<const xcb_selection_request_event_t&>(event));
    } else if (type == XCB_SELECTION_NOTIFY) {
        OnConverted(reinterpret_cast<const xcb_selection_notify_event_t&>(event));
    } else if (type == XCB_PROPERTY_NOTIFY) {
        OnProperty(reinterpret_cast<const xcb_property_notify_event_t&>(event));
    } else if (type == XCB_DESTROY_NOTIFY) {
        const xcb_window_t gone = reinterpret_cast<const xcb_destroy_notify_event_t&>(event).window;
        // Whoever was pasting is gone and will take no more pieces; its transfer would keep the
        // bytes for good.
        std::erase_if(transfers, [&](const Transfer& transfer) { return transfer.to == gone; });
    } else if (type == ownerChanged) {
        OnOwnerChanged(event);
    }
}

// ---- What we copied ----

void X11Clipboard::Put(uint32_t format, EkSharedBuffer bytes) {
    const std::lock_guard guard(mutex);
    // Replaces all formats of the last copy. Transfers under way have a buffer object of their own
    // and go on.
    copied = {{format, std::move(bytes)}};
    StopFetching();
    ownershipRequest = xcb_set_selection_owner(connection, window, clipboard, XCB_CURRENT_TIME).sequence;
    HandleEvents();
}

void X11Clipboard::OnOwnerChanged(const xcb_generic_event_t& event) {
    const auto& change = reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(event);
    // The difference is taken as signed so that it survives the counter's wrapping: with our
    // request at 5, an event at 0xFFFFFFF0 gives -21 and is old. Heeding an old one would throw
    // away what Put has just stored.
    if (int32_t(event.full_sequence - ownershipRequest) < 0 || change.owner == window) return;
    copied.clear();
    StopFetching();
    if (isFocused) StartFetching();
}

void X11Clipboard::OnRequest(const xcb_selection_request_event_t& request) {
    // Old programs leave the property to us.
    const xcb_atom_t property = request.property ? request.property : request.target;
    union {
        xcb_selection_notify_event_t event;
        char bytes[32];
    } answer{};
    answer.event.response_type = XCB_SELECTION_NOTIFY;
    answer.event.time = request.time;
    answer.event.requestor = request.requestor;
    answer.event.selection = request.selection;
    answer.event.target = request.target;
    // The data has to be in the property before the notice goes out. Where Answer returns false,
    // the property stays 0, which tells the other side that it gets nothing.
    if (Answer(request.requestor, request.target, property)) answer.event.property = property;
    xcb_send_event(connection, false, request.requestor, 0, answer.bytes);
}

bool X11Clipboard::Answer(xcb_window_t to, xcb_atom_t target, xcb_atom_t property) {
    const auto set = [&](xcb_atom_t type, uint8_t bits, size_t count, const void* data) {
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, to, property, type, bits, uint32_t(count),
                            data);
    };
    if (target == targets) {
        std::vector<xcb_atom_t> formats{targets};
        for (const auto& [format, bytes] : copied) formats.push_back(format);
        // The same bytes under a second name; the lookup below turns it back into utf8.
        if (copied.contains(utf8)) formats.push_back(plainText);
        set(XCB_ATOM_ATOM, 32, formats.size(), formats.data());
        return true;
    }
    const auto found = copied.find(target == plainText ? utf8 : target);
    if (found == copied.end()) return false;
    const EkSharedBuffer& bytes = found->second;
    if (bytes.GetSize() <= largestPiece) {
        set(target, 8, bytes.GetSize(), bytes.GetData());
        return true;
    }
    // Has to come before the announcement: the other side starts the transfer by deleting that
    // property, and OnProperty must hear of it. The structure events tell when the window is
    // destroyed.
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(connection, to, XCB_CW_EVENT_MASK, &events);
    const auto size = uint32_t(bytes.GetSize());
    set(pieces, 32, 1, &size);
    transfers.push_back({to, property, target, bytes});
    return true;
}

// 450,000 bytes go as 200,000, 200,000, 50,000 and then an empty piece, for which this returns
// false. The caller then drops the transfer.
bool X11Clipboard::SendPiece(Transfer& transfer) {
    const size_t size = std::min(largestPiece, transfer.bytes.GetSize() - transfer.sent);
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, transfer.to, transfer.property, transfer.type, 8,
                        uint32_t(size), transfer.bytes.GetData() + transfer.sent);
    transfer.sent += size;
    return size > 0; // an empty piece ends it
}

void X11Clipboard::OnProperty(const xcb_property_notify_event_t& event) {
    if (event.window == fetcher) {
        if (!inPieces || event.state != XCB_PROPERTY_NEW_VALUE || event.atom != toFetch.back()) return;
        const std::vector<uint8_t> piece = ReadProperty(connection, fetcher, toFetch.back(), true);
        partial.insert(partial.end(), piece.begin(), piece.end());
        // Too much data ends it early as well; OnFetched then drops it all rather than keep a
        // part, and goes on with the next format.
        if (piece.empty() || partial.size() > largestTransfer) OnFetched(std::move(partial));
        return;
    }
    if (event.state != XCB_PROPERTY_DELETE) return;
    const auto transfer = std::ranges::find_if(transfers, [&](const Transfer& candidate) {
        return candidate.to == event.window && candidate.property == event.atom;
    });
    if (transfer != transfers.end() && !SendPiece(*transfer)) transfers.erase(transfer);
}

// ---- What others copied ----

void X11Clipboard::SetFocused(bool focused) {
    const std::lock_guard guard(mutex);
    isFocused = focused;
    // Brings `copied` and `others` up to date before the decision below rests on them.
    HandleEvents();
    if (!focused)
        StopFetching();
    else if (copied.empty() && others == Unknown)
        StartFetching();
}

EkSharedBuffer X11Clipboard::Get(uint32_t format) {
    std::unique_lock lock(mutex);
    HandleEvents();
    if (copied.empty()) {
        // The last fetch left out a format that was not wanted then, so it has to start anew. The
        // format stays in `wanted`, and later fetches bring it unasked.
        if (wanted.insert(format).second) StopFetching();
        if (others == Unknown) StartFetching();
        const auto end = std::chrono::steady_clock::now() + longestWait;
        while (others == Fetching && std::chrono::steady_clock::now() < end) {
            // Lets the helper thread in. It may read the answer off the connection, which then
            // wakes nobody here, hence the short poll below.
            lock.unlock();
            pollfd answer{xcb_get_file_descriptor(connection), POLLIN, 0};
            poll(&answer, 1, 10); // or the helper has taken it
            lock.lock();
            HandleEvents();
        }
    }
    // Looked at anew, since another thread may have called Put while the lock was open. After a
    // timeout, formats that have already arrived are still found.
    const Buffers& buffers = copied.empty() ? fetched : copied;
    const auto found = buffers.find(format);
    return found == buffers.end() ? EkSharedBuffer() : found->second;
}

void X11Clipboard::StopFetching() {
    // OnConverted and OnProperty compare with `fetcher`, so answers to the old window are ignored
    // from here on.
    if (fetcher) xcb_destroy_window(connection, std::exchange(fetcher, 0));
    fetched.clear();
    toFetch.clear();
    others = Unknown;
}

void X11Clipboard::StartFetching() {
    StopFetching();
    fetcher = CreateWindow(XCB_EVENT_MASK_PROPERTY_CHANGE);
    toFetch = {targets};
    others = Fetching;
    FetchNext();
}

void X11Clipboard::FetchNext() {
    if (toFetch.empty()) {
        others = Known;
        return;
    }
    inPieces = false;
    partial.clear();
    // The property is named after the format, and toFetch.back() stays in place until the answer
    // is in, so the handlers can tell what they are reading.
    xcb_convert_selection(connection, fetcher, clipboard, toFetch.back(), toFetch.back(), XCB_CURRENT_TIME);
    // SetFocused comes here after its HandleEvents, so nothing else would send the request off.
    xcb_flush(connection);
}

void X11Clipboard::OnConverted(const xcb_selection_notify_event_t& event) {
    if (event.requestor != fetcher || toFetch.empty() || event.target != toFetch.back()) return;
    xcb_atom_t type = XCB_ATOM_NONE;
    std::vector<uint8_t> bytes;
    // Without a property the owner has refused. The bytes stay empty and OnFetched passes on to
    // the next format.
    if (event.property) bytes = ReadProperty(connection, fetcher, toFetch.back(), true, &type);
    inPieces = type == pieces && type;
    if (!inPieces) OnFetched(std::move(bytes));
}

// The answer to the present question; empty when there is none.
void X11Clipboard::OnFetched(std::vector<uint8_t> bytes) {
    const xcb_atom_t target = toFetch.back();
    toFetch.pop_back();
    if (target == targets) {
        const std::vector<xcb_atom_t> list = ToAtoms(bytes);
        const std::set<xcb_atom_t> offered(list.begin(), list.end());
        // Both sides must be sorted, which the sets are. After a refusal `offered` is empty,
        // nothing is added, and the only question left is XCB_ATOM_STRING.
        std::ranges::set_intersection(wanted, offered, std::back_inserter(toFetch));
        // Not all say what they have, and some have older kinds of text.
        if (!offered.contains(utf8))
            toFetch.push_back(offered.contains(plainText) ? plainText : xcb_atom_t(XCB_ATOM_STRING));
    } else if (!bytes.empty() && bytes.size() <= largestTransfer) {
        if (target == XCB_ATOM_STRING) { // Latin-1
            // Latin-1 bytes equal the first 256 code points, so each one widens as it is: 0xE9
            // becomes U+00E9, and C3 A9 in UTF-8.
            const std::u16string wide(bytes.begin(), bytes.end());
            const std::string narrow = EkString(wide).ToUTF8();
            bytes.assign(narrow.begin(), narrow.end());
        }
        // Whatever kind of text came, it is filed under utf8, where Get looks for it.
        const bool isText = target == XCB_ATOM_STRING || target == plainText;
        fetched[isText ? utf8 : target] = EkSharedBuffer(std::move(bytes));
    }
    FetchNext();
}
