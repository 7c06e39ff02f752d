/*
 * Checks that a single Store routine can both write settings to an XML element and read them back,
 * depending on whether it gets a Saving or a Loading context. Settings stands for a typical user
 * of the context, with one value of each kind and one in a sub-item.
 */
#include "io/EkStoreContext.h"
#include "foundation/EkEnumerations.h"

#include <gtest/gtest.h>

namespace {

struct Settings {
    int32_t count = 3, slope = 1;
    double gain = 0;
    bool muted = false;
    EkString title;

    void Store(const EkStoreContext& context) {
        context.Integer(u"Count", count, 3);
        context.Real(u"Gain", gain, 0, EkStoreContext::OmitDefault);
        context.Flag(u"Muted", muted, false, EkStoreContext::OmitDefault);
        context.Text(u"Title", title);
        // Saved as the name that belongs to the number, not as the number: slope 2 becomes
        // "48dB/oct".
        context.Item(u"Filter").Name(u"Slope", slope, NamesOf(EkCrossoverType()), 1);
    }
    // Compares all fields, so a field added to Settings but forgotten in Store shows up once a
    // test gives it a value other than its default.
    bool operator==(const Settings&) const = default;
};

} // namespace

TEST(StoreContext, OneRoutineSavesAndLoads) {
    Settings saved{5, 2, -0.25, true, u"Été"};
    EkXMLItem element(u"settings");
    saved.Store(EkStoreContext::Saving(element));
    EXPECT_EQ(element.FindSubItem(u"Filter")->GetAttributeOrDefault(u"Slope"), u"48dB/oct");
    Settings loaded;
    loaded.Store(EkStoreContext::Loading(element));
    EXPECT_EQ(loaded, saved);

    // What is left out removes what an earlier save had written.
    Settings().Store(EkStoreContext::Saving(element));
    EXPECT_EQ(element.FindAttribute(u"Gain"), nullptr);
    EXPECT_EQ(element.FindAttribute(u"Muted"), nullptr);
    // loaded still holds the values from before, so this also shows that a missing attribute sets
    // its default instead of leaving the field alone.
    loaded.Store(EkStoreContext::Loading(element));
    EXPECT_EQ(loaded, Settings());
}

TEST(StoreContext, NumbersFromOutsideStayWithinTheirType) {
    EkXMLItem element(u"settings");
    element.SetAttribute(u"Count", u"-99999999999");
    element.SetAttribute(u"Gain", u"nan");
    Settings loaded;
    loaded.Store(EkStoreContext::Loading(element));
    // Too small for int32_t, the number is held at the lowest value instead of wrapping around.
    EXPECT_EQ(loaded.count, std::numeric_limits<int32_t>::min());
    EXPECT_EQ(loaded.gain, 0);
}
