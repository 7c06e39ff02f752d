/*
 * Turns a style definition, an XML manifest with its resources, into a filled StyleData. One
 * loader runs a fixed series of steps over the manifest root, and later steps build on values that
 * earlier ones left in the data, above all the two scale factors and the main colours. Attribute
 * readers change a value just when the attribute is there, so a default set beforehand survives.
 * Textures are read from the outside in: element, state image and layer each start from a copy of
 * what encloses them. Sizes that controls ask for are read first and then raised to what the
 * loaded textures need.
 */
#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "io/EkResourceSet.h"
#include "styles/StyleData.h"

#include <cmath>

namespace {

// Attributes of one element. What is missing or empty leaves the value alone.
class Attributes {
  public:
    explicit Attributes(const EkXMLItem& element) : element(element) {}

    // The limits are applied in 64 bits before the cast, so a number such as 5000000000 becomes
    // 1000000 instead of wrapping into some unrelated int.
    const Attributes& Read(std::u16string_view name, int& value) const {
        if (const EkString* const text = Find(name)) // sums of them can't overflow
            value = int(std::clamp<int64_t>(TextToInteger(*text), -1'000'000, 1'000'000));
        return *this;
    }
    const Attributes& Read(std::u16string_view name, uint8_t& value) const {
        if (const EkString* const text = Find(name)) value = uint8_t(TextToInteger(*text));
        return *this;
    }
    // Any number but 0 counts as true, so 2 and -1 switch a flag on just as 1 does.
    const Attributes& Read(std::u16string_view name, bool& value) const {
        if (const EkString* const text = Find(name)) value = TextToInteger(*text) != 0;
        return *this;
    }
    // A number that isn't finite is treated like a missing one: the value before the call stays.
    // This keeps infinities and NaN out of the scale factors and font sizes, which are multiplied
    // and cut to int later.
    const Attributes& Read(std::u16string_view name, double& value) const {
        if (const EkString* const text = Find(name))
            if (const double number = TextToReal(*text); std::isfinite(number)) value = number;
        return *this;
    }
    // Goes through the double overload to share its check for finite numbers. If nothing is read,
    // the float returns unchanged, since every float fits into a double exactly.
    const Attributes& Read(std::u16string_view name, float& value) const {
        double number = value;
        Read(name, number);
        value = float(number);
        return *this;
    }
    const Attributes& Read(std::u16string_view name, EkColor& value) const {
        if (const EkString* const text = Find(name)) value = EkColor::FromText(*text);
        return *this;
    }
    // Unknown words throw.
    const Attributes& Read(std::u16string_view name, EkBitmapFill& value) const {
        if (const EkString* const text = Find(name)) value = ParseEnum<EkBitmapFill>(*text);
        return *this;
    }
    const Attributes& Read(std::u16string_view name, EkColorOp& value) const {
        if (const EkString* const text = Find(name)) value = ParseColorOp(*text);
        return *this;
    }

  private:
    // Missing and empty attributes both give null, so the overloads above need a single test to
    // leave their value alone.
    const EkString* Find(std::u16string_view name) const {
        const EkString* const text = element.FindAttribute(name);
        return text && !text->IsEmpty() ? text : nullptr;
    }

    // Held by reference, so the element must outlive the reader. The loaders below keep a reader
    // no longer than the function that was handed or looked up the element.
    const EkXMLItem& element;
};

// Scaled and cut to whole pixels.
int Scaled(double length, double factor) { return int(length * factor); }

// Lives for a single Load and writes straight into the StyleData it was given. If a step throws,
// that data is left half filled, so the owner has to drop it.
class Loader {
  public:
    Loader(EkResourceSet& definition, StyleData& data)
        : set(definition), root(definition.GetManifest()), data(data) {}

    // The order matters. The scale factors must be known before sizes, pictures and fonts, and the
    // main colours before textures are tinted. LoadStandardSizes widens the check box entries that
    // LoadControlSizes assigns, and LoadTextures raises sizes of both steps' making; run earlier,
    // their work would be overwritten. FillBorders copies out of finished textures and so comes
    // last.
    void Load() {
        LoadMainSettings();
        LoadControlSizes();
        LoadStandardSizes();
        LoadPictures();
        LoadFonts();
        LoadCursors();
        LoadColors();
        LoadTextures();
        FillBorders();
    }

  private:
    // ---- What controls ask for ----

    void LoadMainSettings() {
        const Attributes attributes(root);
        // A main colour that the definition leaves out is opaque white. The colour is set first
        // and then read over, because the reader doesn't touch it when the attribute is missing.
        for (int i = 0; i < 4; ++i) {
            EkColor& color = data.mainColors[size_t(i)] = 0xFFFFFFFF;
            attributes.Read(FormatText(u"maincolor{0}", i), color);
        }
        // The value isn't kept. The call is here for its check: a definition without this
        // attribute fails to load.
        root.GetRequiredAttribute(u"iconcolor");
        // Both factors stay 1 when missing, which means unscaled.
        attributes.Read(u"ResizeX", data.scaleX).Read(u"ResizeY", data.scaleY);
    }

    void LoadControlSizes() {
        const EkXMLItem &defaults = root.GetRequiredSubItem(u"defaultcontrolsizes"),
                        &minimals = root.GetRequiredSubItem(u"minimalcontrolsizes");
        // The last parameter is a copy that doubles as the result: each coordinate starts as the
        // fallback and is replaced if the attribute exists, so x can come from the file and y from
        // the fallback. With an empty type the names are plain "x" and "y", the entries for types
        // that have none of their own. Results are kept within 0 and longest, so a width of -5
        // becomes 0.
        const auto read = [](const EkXMLItem& element, const EkString& type, EkPoint missing) {
            Attributes(element).Read(type + u"x", missing.x).Read(type + u"y", missing.y);
            return EkPoint{std::clamp(missing.x, 0, longest), std::clamp(missing.y, 0, longest)};
        };
        const EkPoint otherDefault = read(defaults, {}, {12, 12}),
                      otherMinimal = read(minimals, {}, {12, 12});
        for (size_t i = size_t(EkControlType::Panel); i < controlTypeCount; ++i) {
            const EkString type = GetEnumName(EkControlType(i));
            const EkPoint minimal = data.minimalSizes[i] = read(minimals, type, otherDefault);
            const EkPoint normal = read(
                defaults, type, {std::max(otherMinimal.x, minimal.x), std::max(otherMinimal.y, minimal.y)});
            // Of the two tables, just the default sizes are scaled here. A default width of 75 at
            // a factor of 1.5 becomes 112, as Scaled drops the fraction of 112.5.
            data.defaultSizes[i] = {Scaled(normal.x, data.scaleX), Scaled(normal.y, data.scaleY)};
        }
    }

    void LoadStandardSizes() {
        // Sizes are attributes of the root, named like the enumerators. One that is missing stays
        // 0 from the initializer in StyleData and is then lifted to its lower limit.
        for (size_t i = 0; i < data.sizes.size(); ++i) {
            const auto index = EkStdSize(i);
            // An overlap may be negative, which the other sizes may not.
            const bool mayOverlap =
                index == EkStdSize::TabSetOverlapSize || index == EkStdSize::MenuBarOverlapSize;
            // Lists divide by the height of their rows.
            const bool isRow = index == EkStdSize::ListBoxItemHeight || index == EkStdSize::TreeItemHeight;
            int& size = data.sizes[i];
            Attributes(root).Read(GetEnumName(index), size);
            // The lower limit depends on the kind: a row height of 0 becomes 2, an overlap of -4
            // stays -4, and another size of -4 becomes 0.
            size = std::clamp(size, mayOverlap ? -longest : isRow ? 2 : 0, longest);
        }
        const int box = data.sizes[size_t(EkStdSize::CheckBoxIconSize)];
        for (EkPoint* size : {&data.defaultSizes[size_t(EkControlType::CheckBox)],
                              &data.minimalSizes[size_t(EkControlType::CheckBox)]})
            size->x = std::max(size->x, box);
        // Scaling follows the limits above, so those apply to the numbers as written in the file.
        // Widths and the square check box sizes go by the horizontal factor, heights by the
        // vertical one. A size in neither list stays as written.
        for (const EkStdSize across :
             {EkStdSize::VerticalSplitterSize, EkStdSize::ContentSpaceX, EkStdSize::ContentBorderX,
              EkStdSize::WindowBorderSizeX, EkStdSize::MaxIconSizeX, EkStdSize::MaxBitmapSizeX,
              EkStdSize::CheckBoxIconSize, EkStdSize::ListBoxItemCheckBoxSize,
              EkStdSize::TreeItemCheckBoxSize})
            data.sizes[size_t(across)] = Scaled(data.sizes[size_t(across)], data.scaleX);
        // Not the height of rows: lists scale that themselves.
        for (const EkStdSize down :
             {EkStdSize::HorizontalSplitterSize, EkStdSize::MaxIconSizeY, EkStdSize::MaxBitmapSizeY})
            data.sizes[size_t(down)] = Scaled(data.sizes[size_t(down)], data.scaleY);
    }

    // One that is missing is a transparent pixel.
    EkBitmap LoadBitmap(std::u16string_view id, bool isScaled) const {
        // The pixel is also what remains for a resource the set doesn't have, so callers get a
        // usable bitmap and needn't test for it.
        EkBitmap bitmap(1, 1);
        if (set.HasResource(id)) bitmap.LoadFromResource(set.GetResource(id));
        // Both factors must lie from 1 up to, but not including, 1.5 for a picture to keep its own
        // pixels. At 1.25 a 16 pixel icon stays 16 wide; at 1.5 it becomes 24. If one factor is 1
        // and the other 2, the picture is resized, each side by its own factor.
        const bool isNear =
            std::min(data.scaleX, data.scaleY) >= 1 && std::max(data.scaleX, data.scaleY) < 1.5;
        // Cutting to whole pixels could give 0 when scaling down, such as 1 pixel at 0.5, so a
        // side never shrinks below 1. An empty bitmap has nothing to resize.
        if (isScaled && !isNear && !bitmap.IsEmpty())
            bitmap.Resize(std::max(Scaled(bitmap.GetWidth(), data.scaleX), 1),
                          std::max(Scaled(bitmap.GetHeight(), data.scaleY), 1));
        return bitmap;
    }

    void LoadPictures() {
        // The first argument is there for its type alone, which turns the index back into the
        // enumerator whose name completes the resource id. One flag on the root inverts a whole
        // set of pictures.
        const auto load = [&](auto first, auto& pictures, std::u16string_view prefix,
                              const char16_t* invert) {
            bool isInverted = false;
            Attributes(root).Read(invert, isInverted);
            for (size_t i = 0; i < pictures.size(); ++i) {
                pictures[i] = LoadBitmap(EkString(prefix) + GetEnumName(decltype(first)(i)), true);
                if (isInverted) pictures[i].InvertColors();
            }
        };
        load(EkStdIcon(), data.icons, u"icon", u"inverticons");
        load(EkStdBitmap(), data.bitmaps, u"bitmap", u"invertbitmaps");
    }

    // Each standard font needs its own element, except Large4: without one it borrows the element
    // of Large3 and triples the size. An element that is present for Large4 is used at factor 1.
    void LoadFonts() {
        const EkXMLItem& fonts = root.GetRequiredSubItem(u"fonts");
        for (size_t i = 0; i < data.fonts.size(); ++i) {
            const EkString name = GetEnumName(EkStdFont(i));
            const bool isEnlarged = EkStdFont(i) == EkStdFont::Large4 && !fonts.FindSubItem(name);
            LoadFont(data.fonts[i],
                     fonts.GetRequiredSubItem(isEnlarged ? GetEnumName(EkStdFont::Large3) : name),
                     isEnlarged ? 3 : 1);
        }
    }

    // Tries the listed faces in order and takes the first that opens; if none does, it falls back
    // to the font named by the element's id. Height and width come from the element, and the
    // chosen face may override them. A height of 20 with factor 3 and a vertical scale of 1.5 asks
    // for 90.
    void LoadFont(EkFont& font, const EkXMLItem& element, double factor) {
        double height = 12, width = 0;
        const Attributes attributes(element);
        attributes.Read(u"height", height).Read(u"width", width);
        for (EkXMLItemIterator faces(element, u"face"); const EkXMLItem* face = faces.Next();) {
            const EkString name = face->GetAttributeOrDefault(u"name");
            bool bold = false, italic = false;
            Attributes(*face).Read(u"bold", bold).Read(u"italic", italic);
            if (name.IsEmpty()) continue;
            try {
                font.Open(name, bold, italic, true);
            } catch (const EkException&) { // not on this machine
                continue;
            }
            // Read after the face has opened, so that the sizes of a face that failed don't leak
            // into the next one or into the fallback.
            Attributes(*face).Read(u"height", height).Read(u"width", width);
            break;
        }
        // The id is required just here: an element whose face opened can do without it. The
        // fallback font takes bold and italic from the element itself, not from the faces that
        // failed, and has them synthesized because it is loaded without a choice of style.
        if (!font.IsOpen()) {
            const EkString& id = element.GetRequiredAttribute(u"id");
            bool bold = false, italic = false;
            attributes.Read(u"bold", bold).Read(u"italic", italic);
            if (!LoadShippedFont(font, id))
                font.LoadFace(set.GetResource(id).GetUncompressedStream().GetBuffer());
            font.SynthesizeStyle(bold, italic);
        }
        // Has to follow the opening or loading, since it asks the chosen face which sizes it
        // accepts.
        SetSize(font, height * factor * data.scaleY, width * factor * data.scaleX);
        int spacing = 0;
        attributes.Read(u"spacebetweenchars", spacing);
        font.SetCharacterSpacing(spacing);
    }

    // A resource of the definition wins over a shipped font of the same name: false then sends the
    // caller to that resource. False also comes back for a name that is neither, and the caller's
    // request for the resource has to deal with it. Names are compared without regard to case.
    bool LoadShippedFont(EkFont& font, const EkString& id) const {
        static constexpr std::pair<std::u16string_view, EkFont::Shipped> shipped[] = {
            {u"regular", EkFont::Shipped::Regular},
            {u"medium", EkFont::Shipped::Medium},
            {u"italic", EkFont::Shipped::Italic}};
        if (set.HasResource(id)) return false;
        for (const auto& [name, face] : shipped)
            if (CompareTextNoCase(name, id) == 0) {
                font.LoadShipped(face);
                return true;
            }
        return false;
    }

    // The nearest smaller one that the face accepts.
    static void SetSize(EkFont& font, double height, double width) {
        constexpr int mostTries = 100;
        height = std::max(height, 1.);
        for (int i = 0;; ++i) {
            try {
                return font.SetSize(height, std::max(width, 0.));
            } catch (const EkException&) {
                if (i == mostTries) throw;
                height *= 0.9;
                width *= 0.9;
            }
        }
    }

    void LoadCursors() {
        for (size_t i = 0; i < data.cursors.size(); ++i) {
            EkResource& resource = set.GetResource(EkString(u"cursor") + GetEnumName(EkStdCursor(i)));
            EkCursor& cursor = data.cursors[i];
            // Set before the reading below, which replaces it just when "minalpha" is given.
            cursor.alphaThreshold = 50;
            cursor.bitmap.LoadFromResource(resource);
            Attributes(resource.GetElement())
                .Read(u"hotx", cursor.hotSpot.x)
                .Read(u"hoty", cursor.hotSpot.y)
                .Read(u"minalpha", cursor.alphaThreshold);
        }
    }

    // Every standard colour is required. The alpha factors and the rendering of control types are
    // optional and keep the defaults from StyleData.
    void LoadColors() {
        const EkXMLItem& colors = root.GetOrAddSubItem(u"colors");
        for (size_t i = 0; i < data.colors.size(); ++i)
            data.colors[i] = EkColor::FromText(colors.GetRequiredAttribute(GetEnumName(EkStdColor(i))));
        auto& factors = data.alphaFactors;
        Attributes(colors)
            .Read(u"disabledalpha", factors.disabled)
            .Read(u"focusedalpha", factors.focused)
            .Read(u"highlightedalpha", factors.highlighted)
            .Read(u"clickedalpha", factors.pressed);
        // Adds the element, and below it one for each control type, where the definition has none.
        // The added ones are empty, so reading them changes nothing and no type needs a special
        // case. This writes to the manifest of the definition that was passed in.
        EkXMLItem& rendering = root.GetOrAddSubItem(u"contentrendering");
        for (size_t i = 0; i < controlTypeCount; ++i)
            Attributes(rendering.GetOrAddSubItem(GetEnumName(EkControlType(i))))
                .Read(u"invert", data.rendering[i].invert)
                .Read(u"textshadowalpha", data.rendering[i].textShadowAlpha);
    }

    // ---- Textures ----

    // Layers and images hand down to what is inside them what that leaves open.
    struct Defaults {
        TextureLayer layer;
        TextureImage image;
    };

    // Called for the texture element, then for the state, then for the layer, each time on a copy
    // of the values so far, so the innermost attribute wins. With "hcorner" 4 on the texture and 6
    // on its "hl" state, layers of "hl" get 6 and those of "normal" get 4. Note the pairing of
    // fills: "vfill" is for the left and right edges, "hfill" for the top and bottom.
    static void ReadLayer(const EkXMLItem& element, TextureLayer& layer) {
        const Attributes attributes(element);
        attributes.Read(u"minw", layer.leastArea.x)
            .Read(u"minh", layer.leastArea.y)
            .Read(u"hcorner", layer.corner.x)
            .Read(u"vcorner", layer.corner.y)
            .Read(u"vfill", layer.fill.leftAndRight)
            .Read(u"hfill", layer.fill.topAndBottom)
            .Read(u"fill", layer.fill.center)
            .Read(u"colorizewithsaturation", layer.withSaturation);
        for (size_t i = 0; i < layer.tints.size(); ++i)
            attributes.Read(FormatText(u"changecolortomain{0}", int(i)), layer.tints[i]);
    }

    static void ReadImage(const EkXMLItem& element, TextureImage& image) {
        // The image arrives as a copy of the enclosing values, so the gradient has to be put back
        // before this element's own is read.
        image.gradient = TextureImage().gradient; // the only one that isn't handed down
        Attributes(element)
            .Read(u"width", image.size.x)
            .Read(u"height", image.size.y)
            .Read(u"minimalsizebycorners", image.minimalByCorners)
            .Read(u"cornersize", image.cornerRadius)
            .Read(u"op", image.op)
            .Read(u"alpha", image.alpha)
            .Read(u"color", image.fill)
            .Read(u"rectanglecolor", image.frame)
            .Read(u"rectangleborderx", image.inset.x)
            .Read(u"rectanglebordery", image.inset.y)
            .Read(u"Gradient", image.gradient);
    }

    // A main colour, as opaque as the tint is strong.
    EkColor GetTint(const TextureLayer& layer, size_t index) const {
        // The product of strength and alpha is shifted back to the range of a byte; the added 1
        // lets full alpha pass the strength unchanged. Strength 128 with alpha 255 gives 128 * 256
        // >> 8 = 128, and with alpha 127 it gives 64.
        const EkColor color = data.mainColors[index];
        return color.WithAlpha(layer.tints[index] * (color.alpha + 1) >> 8);
    }

    // Does for a plain colour what LoadLayer does for a bitmap. Tints are applied one after the
    // other, so a later one works on the result of the earlier. The target takes the hue of the
    // tint and the brightness of the colour, with the saturation of either, depending on the
    // layer. The alpha of the colour is kept.
    void TintColor(EkColor& color, const TextureLayer& by) const {
        for (size_t i = 0; i < by.tints.size(); ++i) {
            if (by.tints[i] == 0) continue;
            const EkColor tint = GetTint(by, i);
            int hue, saturation, value, ownHue, ownSaturation, ownValue;
            tint.ToHSV(hue, saturation, value);
            color.ToHSV(ownHue, ownSaturation, ownValue);
            EkColor wanted = tint;
            wanted.SetHSV(hue, by.withSaturation ? saturation : ownSaturation,
                          std::max({color.red, color.green, color.blue}));
            // The alpha of the tint says how far to go towards the target. From 100 to 200 at
            // alpha 128 it is (200 * 128 + 100 * 127) >> 8 = 149.
            const auto mix = [&](uint8_t from, uint8_t to) {
                return (to * tint.alpha + from * (255 - tint.alpha)) >> 8;
            };
            color = EkColor::FromRGB(mix(color.red, wanted.red), mix(color.green, wanted.green),
                                     mix(color.blue, wanted.blue), color.alpha);
        }
    }

    // Takes the layer by value, so the inherited settings serve the next layer of the same image
    // untouched.
    TextureLayer LoadLayer(const EkXMLItem& element, TextureLayer layer) const {
        ReadLayer(element, layer);
        // Its corners must not overlap.
        if (2 * layer.corner.x >= layer.leastArea.x) layer.leastArea.x = 2 * layer.corner.x + 1;
        // Two corners and at least one pixel between them must fit: a corner of 8 with a least
        // height of 16 raises that height to 17, while 17 stays.
        if (2 * layer.corner.y >= layer.leastArea.y) layer.leastArea.y = 2 * layer.corner.y + 1;
        // Loaded unscaled, since corners and least area are measured in the bitmap's own pixels.
        // LoadCheck scales the marks afterwards.
        layer.bitmap = LoadBitmap(element.GetRequiredAttribute(u"id"), false);

        // These start at the values that change nothing, and the steps below are skipped while
        // they hold. Contrast and brightness are given as fractions and passed on in units of 255,
        // so a contrast of 1.5 becomes 382.
        double contrast = 1, brightness = 0, addedSaturation = 0, saturation = 1;
        Attributes(element)
            .Read(u"changecontrast", contrast)
            .Read(u"changebrightness", brightness)
            .Read(u"changesaturation", addedSaturation)
            .Read(u"multiplysaturation", saturation);
        if (contrast != 1 || brightness != 0)
            layer.bitmap.ChangeContrast(int(contrast * 255), int(brightness * 255));
        if (addedSaturation != 0 || saturation != 1)
            layer.bitmap.ChangeSaturation(int(addedSaturation), float(saturation));
        // Tinting comes last and thus acts on the corrected bitmap. A strength of 0 leaves its
        // main colour out.
        for (size_t i = 0; i < layer.tints.size(); ++i) {
            if (layer.tints[i] == 0) continue;
            if (layer.withSaturation)
                layer.bitmap.Colorize(GetTint(layer, i));
            else
                layer.bitmap.ChangeHue(GetTint(layer, i));
        }
        return layer;
    }

    // The defaults are a copy that this call may change: the image inside it is filled and moved
    // out, and the layer serves as the start for each layer of this image.
    TextureImage LoadImage(const EkXMLItem& element, Defaults defaults) const {
        TextureImage& image = defaults.image;
        ReadImage(element, image);
        ReadLayer(element, defaults.layer);
        for (EkXMLItemIterator layers(element, u"image"); const EkXMLItem* layer = layers.Next();)
            image.layers.push_back(LoadLayer(*layer, defaults.layer));
        // With layers, the bitmaps decide the size, and any width and height read above are
        // replaced. Those attributes count just for an image without layers.
        if (!image.layers.empty()) image.size = image.GetBitmapSize();
        image.isPresent = true;
        // Uses the tints of the image element. What a single layer overrides for itself doesn't
        // reach these two colours.
        TintColor(image.fill, defaults.layer);
        TintColor(image.frame, defaults.layer);
        return std::move(image);
    }

    void LoadTexture(const EkXMLItem& element, Texture& texture) const {
        // The order is the index into the images and alphas of a texture, so it must match how
        // those are looked up.
        static constexpr std::u16string_view states[] = {u"normal",  u"focused",   u"hl",      u"focusedhl",
                                                         u"clicked", u"clickedhl", u"disabled"};
        Defaults defaults;
        ReadLayer(element, defaults.layer);
        ReadImage(element, defaults.image);
        // The normal state is the one that must exist. Checking first stops a bad element before
        // its bitmaps are loaded. Other states may be missing, and their images then stay as they
        // were.
        element.GetRequiredSubItem(u"normal");
        for (size_t i = 0; i < texture.images.size(); ++i) {
            if (const EkXMLItem* const state = element.FindSubItem(states[i]))
                texture.images[i] = LoadImage(*state, defaults);
            // Set for missing states too, so a state without an image of its own can still carry
            // an alpha, such as "disabledalpha".
            texture.alphas[i] = 255;
            Attributes(element).Read(EkString(states[i]) + u"alpha", texture.alphas[i]);
        }
        Attributes(element)
            .Read(u"borderx", texture.border.x)
            .Read(u"bordery", texture.border.y)
            .Read(u"contentoffsetx", texture.contentOffset.x)
            .Read(u"contentoffsety", texture.contentOffset.y);
    }
    void LoadTexture(const EkXMLItem& owner, std::u16string_view name, Texture& texture) const {
        LoadTexture(owner.GetRequiredSubItem(name), texture);
    }

    void LoadCaption(const EkXMLItem& element, CaptionTexture& caption) const {
        LoadTexture(element, caption);
        caption.textColor = 0xFFFFFFFF;
        const int height = int(TextToInteger(element.GetRequiredAttribute(u"captionheight")));
        // Starts as the unscaled height, because both are scaled at the end. Copying the scaled
        // one would apply the factor twice. A height of 20 at 1.5 gives 30 for both when no image
        // height is named.
        int imageHeight = height;
        Attributes(element)
            .Read(u"captiontextcolor", caption.textColor)
            .Read(u"captiontextop", caption.textOp)
            .Read(u"topborder", caption.topBorder)
            .Read(u"captionimageheight", imageHeight)
            .Read(u"contenttopborder", caption.contentInset.y1)
            .Read(u"contentbottomborder", caption.contentInset.y2)
            .Read(u"contentleftborder", caption.contentInset.x1)
            .Read(u"contentrightborder", caption.contentInset.x2)
            .Read(u"captiontextoffset", caption.textOffset)
            .Read(u"backgroundundercaption", caption.backgroundStartsBelow)
            .Read(u"centertext", caption.isTextCentered);
        caption.font = ParseEnum<EkStdFont>(element.GetAttributeOrDefault(u"captionfont"));
        caption.height = Scaled(height, data.scaleY);
        caption.imageHeight = Scaled(imageHeight, data.scaleY);
    }

    void LoadWindow(std::u16string_view name, WindowTexture& window) const {
        // In the order of the window's captions array. All three are required, even in elements
        // such as "edit" and "menu".
        static constexpr std::u16string_view captions[] = {u"smallcaption", u"normalcaption",
                                                           u"largecaption"};
        const EkXMLItem& element = root.GetRequiredSubItem(name);
        LoadTexture(element, u"image", window.body);
        window.captions = {};
        for (size_t i = 0; i < window.captions.size(); ++i)
            LoadCaption(element.GetRequiredSubItem(captions[i]), window.captions[i]);
    }

    void LoadButton(std::u16string_view name, ButtonTexture& button) const {
        const EkXMLItem& element = root.GetRequiredSubItem(name);
        LoadTexture(element, u"image", button);
        Attributes(element)
            .Read(u"contentmovex", button.pressedOffset.x)
            .Read(u"contentmovey", button.pressedOffset.y);
    }

    void LoadCheck(const EkXMLItem& element, CheckTexture& check) const {
        LoadTexture(element, u"image", check.box);
        LoadTexture(element, u"off", check.marks[0]);
        LoadTexture(element, u"on", check.marks[1]);
        LoadTexture(element, u"grayed", check.marks[2]);
        // LoadLayer leaves bitmaps unscaled, so the marks are resized here, at every factor. The
        // range in which LoadBitmap keeps pictures as they are doesn't apply: a mark of 16 at 1.25
        // becomes 20.
        for (Texture& mark : check.marks)
            for (TextureImage& image : mark.images)
                for (TextureLayer& layer : image.layers)
                    layer.bitmap.Resize(Scaled(layer.bitmap.GetWidth(), data.scaleX),
                                        Scaled(layer.bitmap.GetHeight(), data.scaleY));
    }

    void LoadBar(std::u16string_view name, BarTexture& bar) const {
        const EkXMLItem& element = root.GetRequiredSubItem(name);
        LoadTexture(element, u"image", bar.track);
        LoadTexture(element, u"selector", bar.filled);
        Attributes(element)
            .Read(u"selectoroverlay", bar.isFilledOverTrack)
            .Read(u"bordersize", bar.borderSize)
            .Read(u"enablevaluebutton", bar.hasValueButton);
        // The element "valuebutton" is required once the button is enabled. Without this return,
        // bars that have no button would have to define one.
        if (!bar.hasValueButton) return;
        LoadTexture(element, u"valuebutton", bar.valueButton);
        for (TextureImage& image : bar.valueButton.images)
            if (!image.layers.empty())
                image.layers[0].leastArea.x = Scaled(image.layers[0].leastArea.x, data.scaleX);
    }

    // A damaged one keeps what was read before the damage.
    bool LoadDial(std::u16string_view name, DialTexture& dial) const {
        try {
            const EkXMLItem& element = root.GetRequiredSubItem(name);
            for (const auto& [part, texture] : {std::pair(u"image", &dial.dial),
                                                {u"selector", &dial.pointer},
                                                {u"valuebutton", &dial.value}})
                if (const EkXMLItem* const found = element.FindSubItem(part)) LoadTexture(*found, *texture);
            Attributes(element).Read(u"baseangle", dial.baseAngle).Read(u"selectorratio", dial.pointerRatio);
            return true;
        } catch (const EkException&) {
            return false;
        }
    }

    void LoadScrollBar(std::u16string_view name, ScrollBarTexture& bar) const {
        const EkXMLItem& element = root.GetRequiredSubItem(name);
        LoadTexture(element, u"image", bar.track);
        LoadTexture(element, u"locator", bar.thumb);
        bar.arrowSize = int(TextToInteger(element.GetRequiredAttribute(u"arrowsize")));
        bar.leastThumb = bar.thumb.GetNormal().size.y;
    }

    void LoadItems(std::u16string_view name, ItemTexture& items) const {
        const EkXMLItem& element = root.GetRequiredSubItem(name);
        LoadTexture(element, u"image", items.background);
        LoadTexture(element, u"item", items.item);
        LoadTexture(element, u"selecteditem", items.selectedItem);
    }

    void LoadRows(std::u16string_view name, RowTexture& rows) const {
        const EkXMLItem& element = root.GetRequiredSubItem(name);
        LoadTexture(element, u"selector", rows.current);
        LoadTexture(element, u"selecteditem", rows.selected);
    }

    // Each RaiseSizes has to follow the loading of the texture it measures. Elements can serve
    // twice: "menu" is read as a window and again for its rows, so it must hold the parts of both.
    void LoadTextures() {
        using Type = EkControlType;
        LoadWindow(u"window", data.window);
        LoadWindow(u"panel", data.panel);
        LoadWindow(u"control", data.control);
        LoadWindow(u"edit", data.edit);
        LoadWindow(u"menu", data.menu);
        RaiseSizes(Type::Panel, data.panel.body);
        RaiseSizes(Type::Control, data.control.body);
        RaiseSizes(Type::Edit, data.edit.body);
        RaiseSizes(Type::Menu, data.menu.body);
        LoadButton(u"button", data.button);
        LoadButton(u"captionbutton", data.captionButton);
        RaiseSizes(Type::Button, data.button);
        RaiseSizes(Type::CaptionButton, data.captionButton);
        LoadCheck(root.GetRequiredSubItem(u"checkbox"), data.checkBox);
        // Radio buttons are optional and look like check boxes when the definition doesn't
        // describe them.
        const EkXMLItem* const radio = root.FindSubItem(u"radiobutton");
        LoadCheck(radio ? *radio : root.GetRequiredSubItem(u"checkbox"), data.radioButton);
        LoadBar(u"tracker", data.tracker);
        LoadBar(u"progressbar", data.progressBar);
        RaiseSizes(Type::Tracker, data.tracker.track);
        // The button that shows the value needs room at all sizes.
        int& narrowest = data.minimalSizes[size_t(Type::Tracker)].x;
        // Follows RaiseSizes for the track, so the width that the texture needs is scaled along:
        // 40 at 1.5 becomes 60.
        narrowest = Scaled(narrowest, data.scaleX);
        RaiseSizes(Type::ProgressBar, data.progressBar.track);
        LoadDial(u"rotator", data.rotator);
        // Skipped when the knob couldn't be read in full, which leaves the sizes from
        // LoadControlSizes in place. Otherwise the picture of the value sets both sizes outright
        // instead of raising them.
        if (LoadDial(u"knob", data.knob)) {
            const EkPoint size = data.knob.value.GetNormal().GetBitmapSize();
            data.minimalSizes[size_t(Type::Knob)] = data.defaultSizes[size_t(Type::Knob)] = {
                Scaled(size.x, data.scaleX), Scaled(size.y, data.scaleY)};
            // The texts stand beside the dial, which grows with them.
            for (int* const length : {&data.knob.dial.border.x, &data.knob.dial.contentOffset.x})
                *length = Scaled(*length, data.scaleX);
        }
        LoadScrollBar(u"hscrollbar", data.horizontalScrollBar);
        LoadScrollBar(u"vscrollbar", data.verticalScrollBar);
        RaiseSizes(Type::HorizontalScrollBar, data.horizontalScrollBar.track);
        RaiseSizes(Type::VerticalScrollBar, data.verticalScrollBar.track);
        LoadItems(u"tabset", data.tabSet);
        LoadItems(u"menubar", data.menuBar);
        // The bar must hold its background as well as an item, so both raise its sizes and the
        // larger one counts on each axis.
        for (const auto& [type, items] :
             {std::pair(Type::TabSet, &data.tabSet), {Type::MenuBar, &data.menuBar}}) {
            RaiseSizes(type, items->background);
            RaiseSizes(type, items->item);
        }
        LoadRowCheckBoxes();
        LoadRows(u"listcontrol", data.listRow);
        LoadRows(u"menu", data.menuRow);
        // Defaults for a tree that names no colours of its own. The element itself is required.
        EkColor line = 0xA0000000, fill = 0xC0C0C0C0;
        Attributes(root.GetRequiredSubItem(u"treecontrol"))
            .Read(u"linecolor", line)
            .Read(u"fillcolor", fill)
            .Read(u"parentcrossoffset", data.tree.crossInset);
        data.tree.line = line;
        data.tree.fill = fill;
        LoadTexture(root.GetRequiredSubItem(u"splitter"), u"vimage", data.uprightSplitter);
        LoadTexture(root.GetRequiredSubItem(u"splitter"), u"himage", data.levelSplitter);
    }

    // A missing attribute throws, but an id without a resource gives the transparent pixel of
    // LoadBitmap. The bitmaps stay unscaled.
    void LoadRowCheckBoxes() {
        const EkXMLItem& element = root.GetRequiredSubItem(u"controlcheckbox");
        data.rowCheckBoxes[1] = LoadBitmap(element.GetRequiredAttribute(u"iconon"), false);
        data.rowCheckBoxes[0] = LoadBitmap(element.GetRequiredAttribute(u"iconoff"), false);
        data.rowCheckBoxes[2] = LoadBitmap(element.GetRequiredAttribute(u"icongrayed"), false);
        Attributes(element).Read(u"alpha", data.rowCheckBoxAlpha);
    }

    // Sizes can just grow here, each axis by itself: 12 by 12 with a texture that needs 20 by 10
    // becomes 20 by 12. The normal image stands for all states.
    void RaiseSizes(EkControlType type, const Texture& texture) {
        const EkPoint least = texture.GetNormal().GetMinimalSize();
        for (EkPoint* size : {&data.minimalSizes[size_t(type)], &data.defaultSizes[size_t(type)]})
            *size = {std::max(size->x, least.x), std::max(size->y, least.y)};
    }

    // Copies values, so a border changed after this call wouldn't arrive. The scaled border of the
    // knob is an example: LoadTextures has to finish it first. Types without a texture of their
    // own share one, as list boxes and trees do with the plain control and switchers with the
    // edit.
    void FillBorders() {
        using Type = EkControlType;
        const auto set = [&](const Texture& texture, std::initializer_list<Type> types) {
            for (const Type type : types)
                data.borders[size_t(type)] = {texture.border, texture.contentOffset};
        };
        set(data.window.body, {Type::Window});
        set(data.panel.body, {Type::Panel});
        set(data.control.body, {Type::Control, Type::ListBox, Type::TreeControl});
        set(data.button, {Type::Button});
        set(data.captionButton, {Type::CaptionButton});
        set(data.radioButton.box, {Type::CheckBox});
        set(data.tracker.track, {Type::Tracker});
        set(data.rotator.dial, {Type::Rotator});
        set(data.knob.dial, {Type::Knob});
        set(data.horizontalScrollBar.track, {Type::HorizontalScrollBar});
        set(data.verticalScrollBar.track, {Type::VerticalScrollBar});
        set(data.edit.body, {Type::Edit, Type::Switcher});
        set(data.progressBar.track, {Type::ProgressBar});
        set(data.tabSet.background, {Type::TabSet});
        set(data.menu.body, {Type::Menu});
        set(data.menuBar.background, {Type::MenuBar});
    }

    static constexpr int longest = 10000; // of whatever a file says

    const EkResourceSet& set;
    // Not const, because LoadColors adds elements to it.
    EkXMLItem& root;
    StyleData& data;
};

} // namespace

// The data belongs to this function until it is complete. An exception from the loader frees it on
// the way out, so the caller gets a full style or none.
std::unique_ptr<StyleData> StyleData::Load(EkResourceSet& definition) {
    auto data = std::make_unique<StyleData>();
    Loader(definition, *data).Load();
    return data;
}
