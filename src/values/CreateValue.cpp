/*
 * Turns the type name in a control definition into a value object. CreateValue looks the name up
 * in a table of creators, lets the matching one build a value with its defaults, and then has that
 * value load the rest of the definition. A new type needs only a new row in the table.
 */
#include "values/CreateValue.h"

#include "io/EkXMLItem.h"
#include "values/EkUnitValues.h"
#include "values/EkValueList.h"

#include <cmath>

namespace {

using Value = std::unique_ptr<EkValue>;

// The casts give the constructor arguments of the value's own number type, whichever type the row
// names.
template <class Number> Value CreateNumber() {
    return std::make_unique<EkValueNumber<Number>>(Number(0), Number(0), Number(100));
}
template <class Quantity> Value CreateQuantity(double initial) { return std::make_unique<Quantity>(initial); }
template <class Enumeration> Value CreateEnum() { return std::make_unique<EkValueEnum<Enumeration>>(0); }

// Each row holds a plain function pointer, so a lambda here must not capture anything. Two names
// may share a creator, as "int" and "int32" do.
const struct {
    std::u16string_view type;
    Value (*create)();
} types[] = {
    {u"int", CreateNumber<int32_t>},
    {u"int32", CreateNumber<int32_t>},
    {u"int64", CreateNumber<int64_t>},
    {u"int16", CreateNumber<int16_t>},
    {u"float", CreateNumber<float>},
    {u"double", CreateNumber<double>},
    {u"stepdouble",
     []() -> Value {
         // The increments are no constructor arguments and so are set afterwards, which is why
         // this row needs a body of its own.
         auto value = std::make_unique<EkValueStepDouble>(0.0, 0.01, 0, 100);
         value->increment = 0.1;
         value->maximumIncrement = 1;
         return value;
     }},
    {u"percents", [] { return CreateQuantity<EkValuePercents>(0); }},
    {u"signalgeneratorshape", [] { return CreateQuantity<EkValueSignalGeneratorShape>(5); }},
    {u"frequency", [] { return CreateQuantity<EkValueFrequency>(1000); }},
    {u"frequencylog", [] { return CreateQuantity<EkValueFrequencyLog>(2); }},
    {u"frequencylinear", [] { return CreateQuantity<EkValueFrequencyLinear>(1000); }},
    {u"volume", [] { return CreateQuantity<EkValueVolume>(1); }},
    {u"panorama", [] { return CreateQuantity<EkValuePan>(0); }},
    {u"pitch", [] { return CreateQuantity<EkValuePitch>(1); }},
    {u"timems", [] { return CreateQuantity<EkValueTimeMS>(1); }},
    {u"stdicon", CreateEnum<EkStdIcon>},
    {u"stdbitmap", CreateEnum<EkStdBitmap>},
    {u"stdcursor", CreateEnum<EkStdCursor>},
    {u"stdfont", CreateEnum<EkStdFont>},
    {u"stdcolor", CreateEnum<EkStdColor>},
    {u"horizontalobjectlayout", CreateEnum<EkHorizontalObjectLayout>},
    {u"verticalobjectlayout", CreateEnum<EkVerticalObjectLayout>},
    {u"language", CreateEnum<EkLocale::Language>},
    {u"country", CreateEnum<EkLocale::Country>},
    {u"threadpriority", CreateEnum<EkThreadPriority>},
    {u"controltype", CreateEnum<EkControlType>},
    {u"captiontype", CreateEnum<EkCaptionType>},
    {u"modalvalue", CreateEnum<EkModalValue>},
    {u"checkboxstate", CreateEnum<EkCheckBoxState>},
};

} // namespace

std::unique_ptr<EkValue> CreateValue(const EkXMLItem& definition) {
    const EkString& type = definition.GetRequiredAttribute(u"type");
    for (const auto& known : types)
        if (CompareTextNoCase(known.type, type) == 0) {
            Value value = known.create();
            // Has to come after the creator, so that what the definition sets replaces the
            // defaults and not the other way round.
            value->LoadDefinition(definition);
            return value;
        }
    return nullptr;
}
