/*
 * Plays the receiving side of the XDND protocol. Announce marks a window as a target; Handle must
 * then be given the client messages and selection events. An enter message stores the source if it
 * offers files, each position message is answered with a status, and a drop only requests the
 * list, which arrives later in a selection event. That event is answered with "finished", and the
 * paths go to the callback. `source` ties these steps together and is 0 between drags.
 */
#include "gui/x11/FileDrops.h"

#include "foundation/EkString.h"
#include "gui/x11/Selections.h"
#include "io/EkFile.h"

#include <algorithm>

namespace {

constexpr uint32_t protocolVersion = 5;

} // namespace

FileDrops::FileDrops(xcb_connection_t* connection)
    : connection(connection),
      aware(InternAtom(connection, "XdndAware")),
      enter(InternAtom(connection, "XdndEnter")),
      position(InternAtom(connection, "XdndPosition")),
      status(InternAtom(connection, "XdndStatus")),
      leave(InternAtom(connection, "XdndLeave")),
      dropped(InternAtom(connection, "XdndDrop")),
      finished(InternAtom(connection, "XdndFinished")),
      selection(InternAtom(connection, "XdndSelection")),
      typeList(InternAtom(connection, "XdndTypeList")),
      copying(InternAtom(connection, "XdndActionCopy")),
      files(InternAtom(connection, "text/uri-list")) {}

// XDND wants the property to have the type ATOM, although its value is a version number.
void FileDrops::Announce(xcb_window_t window) const {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, aware, XCB_ATOM_ATOM, 32, 1,
                        &protocolVersion);
}

// The first three types come with the message, longer lists lie at the source.
bool FileDrops::OffersFiles(const xcb_client_message_event_t& entry) const {
    // data[0] is the source window, and bit 0 of data[1] says that there are more than three
    // types. Otherwise they are in data[2] to data[4].
    const uint32_t* const data = entry.data.data32;
    const std::vector<xcb_atom_t> types = data[1] & 1
                                              ? ToAtoms(ReadProperty(connection, data[0], typeList, false))
                                              : std::vector(data + 2, data + 5);
    return std::ranges::count(types, files) > 0;
}

void FileDrops::Answer(xcb_atom_t kind, xcb_window_t window, bool accepted) const {
    xcb_client_message_event_t answer{};
    answer.response_type = XCB_CLIENT_MESSAGE;
    answer.format = 32;
    answer.window = source;
    answer.type = kind;
    uint32_t* const data = answer.data.data32;
    data[0] = window;
    data[1] = accepted;
    // The two answers keep the action in different places: a status in data[4], a "finished" in
    // data[2]. In a status, data[2] and data[3] stay 0, so no area is named in which the source
    // could stop asking.
    data[kind == status ? 4 : 2] = accepted ? copying : 0;
    xcb_send_event(connection, false, source, 0, reinterpret_cast<const char*>(&answer));
}

bool FileDrops::Handle(const xcb_generic_event_t& event, const Accept& accept, const Drop& drop) {
    // Bit 7 marks events that another client sent, as those of XDND are; without the mask they
    // would not be recognised.
    const uint8_t type = event.response_type & 0x7F;
    if (type == XCB_CLIENT_MESSAGE) {
        const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(event);
        const uint32_t* const data = message.data.data32;
        if (message.type == enter) {
            // With 0 here, later messages of this drag match no source: they are swallowed without
            // an answer.
            source = OffersFiles(message) ? data[0] : 0;
        } else if (message.type == leave) {
            source = 0;
        } else if (message.type == position) {
            if (source == data[0]) Answer(status, message.window, accept(message.window));
        } else if (message.type == dropped) {
            // `files` serves both as the wanted type and as the property in which the source
            // leaves the list. data[2] is the time of the drop.
            if (source == data[0])
                xcb_convert_selection(connection, message.window, selection, files, files, data[2]);
        } else {
            return false;
        }
        return true;
    }
    if (type != XCB_SELECTION_NOTIFY) return false;
    const auto& notice = reinterpret_cast<const xcb_selection_notify_event_t&>(event);
    if (notice.selection != selection || !source) return false;
    std::vector<uint8_t> list;
    // No property means that the source could not deliver. The list stays empty, and the source is
    // told that the drop failed.
    if (notice.property) list = ReadProperty(connection, notice.requestor, files, true);
    // Answered first: what is done with the files may take its time, or close the window.
    Answer(finished, notice.requestor, !list.empty());
    // Cleared only after Answer, which sends to it, and before the callback, so that events
    // handled from within find no drag open.
    source = 0;
    const EkStringList paths = ReadPaths({reinterpret_cast<const char*>(list.data()), list.size()});
    if (!paths.empty()) drop(notice.requestor, paths);
    return true;
}

// Lines such as "file:///home/user/a%20b.wav".
EkStringList FileDrops::ReadPaths(std::string_view list) {
    EkStringList paths;
    while (!list.empty()) {
        // A line that ends in "\r\n" leaves an empty one between the two characters, which the
        // test of the scheme skips.
        const size_t end = std::min(list.find_first_of("\r\n"), list.size());
        std::string_view line = list.substr(0, end);
        list.remove_prefix(std::min(end + 1, list.size()));
        constexpr std::string_view scheme = "file://";
        if (!line.starts_with(scheme)) continue; // a comment, or something on the net
        line.remove_prefix(scheme.size());
        line.remove_prefix(std::min(line.find('/'), line.size())); // behind the name of this machine
        std::string path;
        for (size_t i = 0; i < line.size(); ++i) {
            int used = 0;
            const EkString digits = EkString::FromUTF8(line.substr(i + 1, 2));
            const int64_t code = line[i] == '%' ? TextToInteger(digits, 16, &used) : 0;
            // In "a%20b" the percent sign at 1 reads "20" as 32, adds a space and skips two
            // characters, so "b" follows. Unless both digits are used, the percent sign stays as
            // it is. Bytes are collected singly, so a letter of several UTF-8 bytes comes together
            // again.
            path += used == 2 ? char(code) : line[i];
            i += used == 2 ? 2 : 0;
        }
        if (!path.empty()) paths.Add(EkFile::NormalizePath(EkFile::FromNative(path)));
    }
    return paths;
}
