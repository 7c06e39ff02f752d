/*
 * Fetches presets from the server, sends the user's own ones and then merges what came into the
 * store. The network part works on a copy read at the start; a single edit at the end marks the
 * sent presets, merges the new ones and records index and time. A failed receipt or a cancellation
 * writes the time alone, while a failed sending records no time and drops what was received.
 * Progress reports double as the way to cancel, by throwing.
 */
#include "presets/PresetExchange.h"

#include "foundation/EkDateTime.h"
#include "foundation/Translate.h"
#include "io/EkHTTPStream.h"
#include "io/EkHexaStream.h"
#include "io/EkMemoryStream.h"
#include "io/Hexadecimal.h"
#include "io/MakerServer.h"
#include "presets/PresetElements.h"
#include "presets/PresetStore.h"

namespace {

// Of the store: when the last exchange began, and the lowest index that the server may still have for it. Of
// a preset: with which exchange it came, or 0 when it was here already.
constexpr EkString lastExchangeKey = u"LastOnlineExchange", indexKey = u"ExchangeIndex";

// The order counts: the report gets these as numbers, and EkPresetManager::RunExchange takes any
// above 0 for a connection.
enum Step { Connecting, Connected, Received, Sending, Sent };

// Isn't an EkException, so the handlers in Receive and Send let it pass up to Run.
struct Cancelled {};

EkException ServerFailure() {
    return EkException(Translate(u"Could not access the preset exchange server."));
}

int GetIndex(const EkXMLItem& element, int missing) {
    const EkString* const text = element.FindAttribute(indexKey);
    // The upper end leaves room for the `newest + 1` in Run.
    return text ? int(std::clamp<int64_t>(TextToInteger(*text), -1, INT_MAX - 1)) : missing;
}

class Exchange {
  public:
    Exchange(const PresetStore& store, const EkString& id, const PresetExchangeReport& report)
        : store(store),
          id(id),
          report(report),
          address(EkParseAddress(GetMakerServer().GetAddress(u"/ekonlinepresetexchange.php"))) {}

    std::optional<int> Run() {
        const EkString start = EkDateTime::NowLocal().ToText();
        const auto stamp = [&] {
            store.Edit([&](EkXMLItem& root) {
                root.SetAttribute(lastExchangeKey, start);
                return true;
            });
        };
        try {
            Tell(Connecting);
            EkXMLItem known = store.Read();
            EkXMLItem received = Receive();
            if (received.GetAttributes().IsEmpty() && received.GetItems().empty()) {
                stamp();
                throw ServerFailure();
            }
            Tell(Received);

            const int firstNew = GetIndex(known, 0);
            int newest = 0;
            // `newest` looks at every preset that came, also at those dropped here. If the store
            // has index 8 and presets with 7, 8 and 9 arrive, the named ones of 8 and 9 stay; the
            // store then gets 10, and so do the presets added.
            KeepPresets(received, [&](const EkXMLItem& preset) {
                const int index = GetIndex(preset, -1);
                newest = std::max(newest, index);
                return index >= firstNew && preset.FindAttribute(u"name");
            });

            // Others may change the store while the server takes its time.
            const std::vector<PresetPlace> sent = Send(known);
            int added = 0;
            store.Edit([&](EkXMLItem& root) {
                // Marking doesn't disturb the search for the next place, because likeness ignores
                // the exchange index. Presets gone or changed meanwhile are passed over.
                for (const PresetPlace& place : sent)
                    if (EkXMLItem* const preset = place.Find(root)) preset->SetAttribute(indexKey, u"0");
                added = MergePresetTrees(root, received, newest + 1);
                root.SetAttributeInteger(indexKey, newest + 1);
                root.SetAttribute(lastExchangeKey, start);
                return true;
            });
            return added;
        } catch (const Cancelled&) {
            stamp();
            return {};
        }
    }

  private:
    void Tell(Step newStep) {
        step = newStep;
        if (!report) return;
        try {
            report(step);
        } catch (const EkException&) {
            throw Cancelled();
        }
    }

    // Every kind of failure is an empty document.
    EkXMLItem Receive() {
        EkXMLItem received;
        try {
            // Repeats the last step, which gives the report another chance to cancel.
            EkHTTPStream http([this] { Tell(step); });
            http.OpenPost(address, {{u"id", id}, {u"cmd", u"receive"}});
            Tell(Connected);
            http.Perform(1);
            EkHexaStream digits(http);
            EkMemoryStream bytes;
            uint8_t piece[4096];
            for (int64_t count; (count = digits.Read(piece, sizeof piece)) > 0;) {
                bytes.Write(piece, count);
                // Too much data gives an empty document, which Run takes for a failure.
                if (bytes.GetSize() > EkXMLLimits().bytes) return received;
            }
            bytes.Seek(0);
            received.LoadCompressedOrPlain(bytes);
        } catch (const EkException&) {
            received = EkXMLItem();
        }
        return received;
    }

    // Returns the presets that have now taken part in an exchange: also those that the user hasn't named.
    std::vector<PresetPlace> Send(EkXMLItem& known) {
        std::vector<PresetPlace> places;
        EkXMLItem own;
        own.Copy(known);
        // Filters a copy, since the places below describe positions in the full tree. Left out are
        // names that contain "preset" in any case, such as the proposed "Preset 3".
        const int count = KeepPresets(own, [](const EkXMLItem& preset) {
            const EkString name = preset.GetAttributeOrDefault(u"name");
            return !preset.FindAttribute(indexKey) && !name.IsEmpty() && name.FindNoCase(u"preset") < 0;
        });
        // With nothing to send there is no marking either, so presets left out for their names can
        // still take part after a renaming.
        if (count == 0) return places;
        for (const EkXMLItem* const preset : CollectPresetElements(known))
            if (!preset->FindAttribute(indexKey)) places.emplace_back(*preset);

        EkMemoryStream packed;
        own.SaveCompressed(packed);
        Tell(Sending);
        EkHTTPStream http([this] { Tell(step); });
        http.OpenPost(address, {{u"id", id}, {u"cmd", u"send"}, {u"data", BytesToHex(packed.GetBytes())}});
        try {
            http.Perform(1);
            EkString answer = http.ReadRequiredLine();
            answer.Trim();
            if (answer.ToUpperCase() != u"OK") throw ServerFailure();
        } catch (const EkException&) {
            throw ServerFailure();
        }
        return places;
    }

    const PresetStore& store;
    const EkString& id;
    const PresetExchangeReport& report;
    const EkNetworkAddress address;
    Step step = Connecting;
};

} // namespace

std::optional<int> RunOnlinePresetExchange(const PresetStore& store, const EkString& id,
                                           const PresetExchangeReport& report) {
    return Exchange(store, id, report).Run();
}

bool IsPresetExchangeDue(const PresetStore& store, int days) {
    const EkXMLItem document = store.Read();
    const EkString* const last = document.FindAttribute(lastExchangeKey);
    // Without a date it is due. With 7 days the difference must exceed 604800 seconds; a date in
    // the future isn't due.
    return !last || EkDateTime::NowLocal().ToSeconds() - EkDateTime::Parse(*last).ToSeconds() >
                        int64_t(days) * 24 * 60 * 60;
}
