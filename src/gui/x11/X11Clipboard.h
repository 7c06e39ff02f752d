#pragma once

#include "gui/SystemClipboard.h"
#include "gui/x11/Display.h"

#include <map>
#include <mutex>
#include <set>
#include <string>

// The selection CLIPBOARD. It has a connection of its own: whoever asks for what we copied needs an answer
// while the host's thread is busy, and what the host itself copied can't be fetched while its thread waits in
// a call to us. So everything is served by the helper thread, and fetched before it is asked for.
class X11Clipboard final : public SystemClipboard {
  public:
    // Null without a server.
    static std::unique_ptr<SystemClipboard> Connect();
    ~X11Clipboard() override;

    uint32_t GetFormat(std::string_view name) override;
    void Put(uint32_t format, EkSharedBuffer bytes) override;
    EkSharedBuffer Get(uint32_t format) override;
    void SetFocused(bool focused) override;
    int GetDescriptor() override;
    void Serve() override;

  private:
    using Buffers = std::map<xcb_atom_t, EkSharedBuffer>;

    // Data that is too large for one message goes piece by piece, each when the last one was taken.
    struct Transfer {
        xcb_window_t to;
        xcb_atom_t property, type;
        EkSharedBuffer bytes;
        size_t sent = 0;
    };

    explicit X11Clipboard(xcb_connection_t* connection) : connection(connection) {}
    bool Init();
    xcb_window_t CreateWindow(uint32_t events);

    // All below with the mutex held.
    void HandleEvents();
    void Handle(const xcb_generic_event_t& event);
    void OnOwnerChanged(const xcb_generic_event_t& event);
    void OnProperty(const xcb_property_notify_event_t& event);

    void OnRequest(const xcb_selection_request_event_t& request);
    bool Answer(xcb_window_t to, xcb_atom_t target, xcb_atom_t property);
    // False when that was the last one.
    bool SendPiece(Transfer& transfer);

    void StartFetching();
    void StopFetching();
    void FetchNext();
    void OnConverted(const xcb_selection_notify_event_t& event);
    void OnFetched(std::vector<uint8_t> bytes);

    xcb_connection_t* const connection;
    xcb_window_t root = 0, window = 0; // `window` owns what we copied
    xcb_atom_t clipboard = 0, targets = 0, pieces = 0, utf8 = 0, plainText = 0;
    uint8_t ownerChanged = 0; // number of the event

    std::mutex mutex;
    std::map<std::string, xcb_atom_t> formats; // whose numbers were asked for
    Buffers copied;                            // by us; empty once somebody else has copied
    uint32_t ownershipRequest = 0; // number of the last one; the server's news of earlier ones are old
    std::vector<Transfer> transfers;

    std::set<xcb_atom_t> wanted; // formats that somebody here can paste
    enum { Unknown, Fetching, Known } others = Unknown;
    Buffers fetched;
    xcb_window_t fetcher = 0; // another one each time, so that late answers go astray
    std::vector<xcb_atom_t> toFetch;
    std::vector<uint8_t> partial;
    bool inPieces = false;
    bool isFocused = false;
};
