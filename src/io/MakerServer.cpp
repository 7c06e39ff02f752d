/*
 * Posts notes and presets to the maker's server as an HTTP form. SendNote and SendPreset fill an
 * EkMakerPost and hand it to EkPostToMakerServer, which adds a hash, sends the form and turns an
 * objection in the reply into an exception. Address and token both draw on the one MakerServer
 * that GetMakerServer returns, and without a host GetAddress throws before anything is sent.
 */
#include "io/MakerServer.h"

#include "foundation/EkDateTime.h"
#include "foundation/EkEncoding.h"
#include "foundation/Lasting.h"
#include "foundation/Translate.h"
#include "io/EkHashStream.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/Hexadecimal.h"

#include <MakerServerValues.h>

EkString MakerServer::GetAddress(std::u16string_view path) const {
    if (host.IsEmpty())
        throw EkException(Translate(u"This program was built without the address of a server."),
                          EkException::Network);
    // The path is joined as it stands and must bring its own leading slash.
    return u"http://" + host + path; // browsers take a port for a scheme
}

MakerServer& GetMakerServer() {
    struct FromTheBuild : MakerServer {
        FromTheBuild() {
            host = makerServer;
            // The "::" is needed, since the inherited member of the same name hides the build's
            // constant.
            supportMail = ::supportMail;
            submissionFactor = ::submissionFactor;
        }
    };
    return Lasting<FromTheBuild>();
}

EkString MakeSubmissionToken() {
    // The year is that of UTC, so the local time zone does not matter. With a factor of 7, the
    // year 2000 gives "14000".
    return EkString::FromInteger(EkDateTime::NowUTC().date.year * GetMakerServer().submissionFactor);
}

void EkPostToMakerServer(const EkMakerPost& post, EkNetworkCallback callback) {
    const EkNetworkAddress address = EkParseAddress(GetMakerServer().GetAddress(u"/submitnoteprog.php"));

    // The server, too, computes it from one byte a character, without accents.
    const EkSharedBuffer known =
        EkEncoding::FindCodec({}).Encode(MakeSubmissionToken() + post.subject + post.email);
    EkMD5Stream hash;
    hash.Write(known.GetData(), int64_t(known.GetSize()));
    hash.Finish();
    EkHTTPStream::Parameters form{{u"email", post.email},
                                  {u"text", post.text},
                                  {u"subject", post.subject},
                                  {u"hash", hash.GetDigestHex()}};
    if (!post.attachmentName.IsEmpty()) {
        form.push_back({u"attachementname", post.attachmentName});
        form.push_back({u"attachementhex", BytesToHex(post.attachment)});
    }

    EkHTTPStream http(std::move(callback));
    http.longestBody = http.shortReply;
    http.OpenPost(address, form);
    const bool accepted = http.Perform(1);
    const EkString reply = http.ReadAllAsText(false);
    // Only an accepted post with an empty reply counts as success. Text in the reply is thrown as
    // the message, even if the post was accepted. A refused post whose reply is empty or starts
    // with '<' is reported by its status instead, as in "404 Not Found".
    if (accepted && reply.IsEmpty()) return;
    const bool isErrorPage = !accepted && (reply.IsEmpty() || reply[0] == u'<');
    throw EkException(isErrorPage ? EkString::FromInteger(http.GetStatus()) + u" " + http.GetStatusText()
                                  : reply);
}

void SendNote(const EkString& subject, const EkString& note, const EkString& email,
              EkNetworkCallback callback) {
    if (note.IsEmpty()) throw EkException(Translate(u"You did not specify any note."));
    EkPostToMakerServer({.subject = subject, .text = note, .email = email}, std::move(callback));
}

void SendPreset(const EkString& subject, const EkXMLItem& document, const EkString& fileName,
                const PresetAuthor& author, EkNetworkCallback callback) {
    // Has to outlive the post below, because the attachment is only a span over these bytes.
    EkMemoryStream bytes;
    document.Write(bytes);

    EkString text = u"TESTING PRESET\n";
    const EkAttribute lines[] = {{u"Name: ", author.name},
                                 {u"E-mail: ", author.email},
                                 {u"WWW: ", author.website},
                                 {u"Notes: ", author.notes}};
    // Values left empty get no line at all.
    for (const auto& [title, value] : lines)
        if (!value.IsEmpty()) text += title + value + u"\n";
    EkPostToMakerServer({.subject = subject,
                         .text = text,
                         .email = author.email,
                         .attachmentName = fileName,
                         .attachment = bytes.GetBytes()},
                        std::move(callback));
}
