#pragma once

#include "io/EkHTTPStream.h"

#include <span>

class EkXMLItem;

// Where the maker can be reached. The values come from the build (CMakeLists.txt), not from here.
struct MakerServer {
    EkString host; // may end in ":port"; empty: there is none, and nothing is ever sent
    EkString supportMail;
    int64_t submissionFactor = 0; // known to that server alone

    // Of a page, by its path. Throws when there is no host.
    EkString GetAddress(std::u16string_view path) const;
};
// Tests put a server of their own here.
MakerServer& GetMakerServer();

// By this the server tells the program's own submissions from others. It changes with the year.
EkString MakeSubmissionToken();

struct EkMakerPost {
    EkString subject, text, email;
    EkString attachmentName = {};
    std::span<const uint8_t> attachment = {}; // sent only with a name
};
// Sends a form to the maker. Throws what the server has against it.
void EkPostToMakerServer(const EkMakerPost& post, EkNetworkCallback callback = {});

// What the note windows do once the user has confirmed them.
void SendNote(const EkString& subject, const EkString& note, const EkString& email,
              EkNetworkCallback callback = {});
struct PresetAuthor {
    EkString name = {}, email = {}, website = {}, notes = {};
};
void SendPreset(const EkString& subject, const EkXMLItem& document, const EkString& fileName,
                const PresetAuthor& author, EkNetworkCallback callback = {});
