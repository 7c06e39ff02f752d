// Makes a resource set of a manifest and of what it names beside it:
//   write_bundle MANIFEST.xml BUNDLE.ekrf
// Below "resources" stand
//   <resource id="logo" file="logo.tga"/>              the file as it is
//   <resource id="ekstyle" manifest="style.xml"/>      another set
//   <pictures file="icons.txt" prefix="icon"/>         one resource for each line, see PathPicture.h
// and everything else is taken over. compressed="1" packs a resource.
//
// Makes a C++ header of pictures that are masks:
//   write_bundle --masks LIST.txt HEADER.h

#include "PathPicture.h"

#include "foundation/EkException.h"
#include "graphics/EkAlphaMask.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkResourceSet.h"
#include "io/EkStdFileStream.h"

#include <cstdio>

namespace {

using Bytes = std::vector<uint8_t>;

// Sizes the buffer from the length of the file and then fills it in one call, so the whole file
// stands in memory.
Bytes Read(const EkString& path) {
    EkStdFileStream file(path, EkFileMode::Read);
    Bytes bytes(size_t(file.GetSize()));
    file.ReadRequired(bytes.data(), int64_t(bytes.size()));
    return bytes;
}

Bytes Pack(const Bytes& bytes) {
    EkMemoryStream target;
    EkZLibStream packed;
    packed.Open(target, EkZLibStream::Direction::Deflate);
    packed.Write(bytes.data(), int64_t(bytes.size()));
    // Deflate holds data back until it is finished, so the bytes of target are complete only after
    // this call.
    packed.Finish();
    return {target.GetBytes().begin(), target.GetBytes().end()};
}

void Append(Bytes& bytes, std::string_view more) { bytes.insert(bytes.end(), more.begin(), more.end()); }

// Writes an uncompressed TGA: a header of 18 bytes, then four bytes for each pixel. Sizes go low
// byte first, so a width of 300 becomes 44, 1. The last header byte, 0x28, stands for 8 bits of
// alpha and rows that begin at the top.
Bytes ToTGA(const EkBitmap& picture, bool hasFooter) {
    const auto low = [](int value) { return uint8_t(value); };
    const auto high = [](int value) { return uint8_t(value >> 8); };
    const int width = picture.GetWidth(), height = picture.GetHeight();
    constexpr uint8_t plainPixels = 2, fromTopWithAlpha = 0x28;
    Bytes file = {0,           0,
                  plainPixels, 0,
                  0,           0,
                  0,           0,
                  0,           0,
                  0,           0,
                  low(width),  high(width),
                  low(height), high(height),
                  32,          fromTopWithAlpha};
    // TGA stores blue first, not red.
    for (const EkColor pixel : picture.GetPixels())
        file.insert(file.end(), {pixel.blue, pixel.green, pixel.red, pixel.alpha});
    // The length is given because the text begins with zero bytes; without it the view would end
    // before the first letter. 8 zeros, 16 letters, the dot and the closing zero make 26.
    if (hasFooter) Append(file, std::string_view("\0\0\0\0\0\0\0\0TRUEVISION-XFILE.\0", 26));
    return file;
}

// Each line is "name|shapes", with the size or the hot spot between them if it isn't the same for all.
std::vector<PathPicture> ReadPictures(const EkString& path, int side, bool hasHotSpots) {
    std::vector<PathPicture> pictures;
    const Bytes file = Read(path);
    EkStringList lines;
    EkString::FromUTF8({reinterpret_cast<const char*>(file.data()), file.size()}).Split(u'\n', lines);
    for (const EkString& line : lines) {
        EkStringList fields;
        line.Split(u'|', fields);
        if (fields.empty()) continue;
        PathPicture& picture = pictures.emplace_back();
        picture.name = fields[0];
        picture.size = {side, side};
        // The index of the field with the shapes. With a common side and no hot spots they follow
        // the name, as in "ok|f O8 8 6.2"; otherwise field 1 holds the size or the hot spot and
        // the shapes are field 2.
        const size_t shapes = side && !hasHotSpots ? 1 : 2;
        if (fields.size() > shapes) picture.shapes = fields[shapes];
        if (shapes == 1) continue;
        const std::string numbers = fields[1].ToUTF8();
        // Without hot spots this is reached only if side is 0, so the line brings its own size.
        // "32x16" fills both numbers; "24" fills only the first, and the picture becomes a square
        // of 24.
        if (hasHotSpots)
            std::sscanf(numbers.c_str(), "%d %d", &picture.hotSpot.x, &picture.hotSpot.y);
        else if (std::sscanf(numbers.c_str(), "%dx%d", &picture.size.x, &picture.size.y) == 1)
            picture.size.y = picture.size.x;
    }
    return pictures;
}

// Adds one resource for each line of the list; the element itself doesn't get into the set.
// edge="outline" does two things: it chooses how the pictures are drawn, and it makes the list one
// with hot spots, which go into hotx and hoty.
void AddPictures(EkResourceSet& bundle, const EkXMLItem& element, const EkString& path) {
    const int side = int(TextToInteger(element.GetAttributeOrDefault(u"size")));
    const EkString edge = element.GetAttributeOrDefault(u"edge");
    const bool arePointers = edge == u"outline";
    for (const PathPicture& picture : ReadPictures(path, side, arePointers)) {
        EkXMLItem resource(u"resource");
        resource.SetAttribute(u"id", element.GetAttributeOrDefault(u"prefix") + picture.name);
        if (arePointers) {
            resource.SetAttributeInteger(u"hotx", picture.hotSpot.x);
            resource.SetAttributeInteger(u"hoty", picture.hotSpot.y);
        }
        const EkBitmap drawn = picture.Draw(arePointers       ? PathPicture::Edge::Outline
                                            : edge == u"halo" ? PathPicture::Edge::Halo
                                                              : PathPicture::Edge::None);
        // What counts is that footer has some text, so footer="0" asks for one too.
        bundle.Add(resource, ToTGA(drawn, !element.GetAttributeOrDefault(u"footer").IsEmpty()));
    }
}

// Gives back the finished set as bytes, so that a set within a set can be added like the contents
// of a file. Each level resolves paths relative to its own manifest.
Bytes MakeBundle(const EkString& manifest) {
    EkXMLItem document;
    document.LoadFromFile(manifest);
    // Taken out before the document is copied, so the new manifest starts without resources. The
    // loop puts them back one by one; otherwise they would be there twice.
    const std::unique_ptr<EkXMLItem> resources = document.GetRequiredSubItem(u"resources").Detach();
    EkResourceSet bundle;
    bundle.GetManifest().Copy(document);
    for (const auto& element : resources->GetItems()) {
        // Takes the attribute away once it is resolved, so that paths of the build don't end up in
        // the set. The path is worked out first, because file points to the attribute that is then
        // removed.
        const auto find = [&](std::u16string_view attribute) {
            const EkString* const file = element->FindAttribute(attribute);
            const EkString path = file ? ResolveRelativeToFile(*file, manifest) : EkString();
            element->RemoveAttribute(attribute);
            return path;
        };
        const EkString file = find(u"file"), set = find(u"manifest");
        if (element->GetName() == u"pictures") {
            AddPictures(bundle, *element, file);
        } else if (!file.IsEmpty() || !set.IsEmpty()) {
            // If an element has both attributes, file wins.
            const Bytes bytes = file.IsEmpty() ? MakeBundle(set) : Read(file);
            // The attribute only has to be there; its value isn't looked at.
            bundle.Add(*element, element->FindAttribute(u"compressed") ? Pack(bytes) : bytes);
        } else {
            // The copied manifest lost its "resources" above, so the first element to come here
            // may have to create it again.
            bundle.GetManifest()
                .GetOrAddSubItem(u"resources")
                .AppendSubItem(element->GetName())
                .Copy(*element);
        }
    }
    EkMemoryStream result;
    bundle.Save(result, EkResourceSet::Manifest::Plain);
    return {result.GetBytes().begin(), result.GetBytes().end()};
}

// The file format of masks, see EkAlphaMask.cpp.
Bytes ToMask(const EkBitmap& picture) {
    // Five words of four bytes, low byte first, then tiles of 16 by 16 alpha values, each after a
    // word 1, then "MASK". A picture of 20 by 10 needs two tiles: 20 + 2 * (4 + 256) + 4 = 544
    // bytes.
    constexpr int tile = 16;
    Bytes file;
    const auto word = [&](int value) {
        file.insert(file.end(), {uint8_t(value), uint8_t(value >> 8), 0, 0});
    };
    for (const int value : {picture.GetWidth(), picture.GetHeight(), 0, 0, 0}) word(value);
    for (int top = 0; top < picture.GetHeight(); top += tile)
        for (int left = 0; left < picture.GetWidth(); left += tile) {
            word(1);
            // Tiles at the right and lower edges reach beyond the picture and are filled up with
            // 0, so each has 256 values.
            for (int y = top; y < top + tile; ++y)
                for (int x = left; x < left + tile; ++x)
                    file.push_back(picture.GetArea().Contains(EkPoint{x, y}) ? picture.GetRow(y)[x].alpha
                                                                             : 0);
        }
    Append(file, "MASK");
    return file;
}

// The name of a picture becomes the name of an array, so it has to be a C++ identifier and occur
// once in the list. The side of 0 means that each line states its size.
std::string MakeMasks(const EkString& list) {
    std::string header = "#pragma once\n\n#include <cstdint>\n\nnamespace MarkMasks {\n";
    for (const PathPicture& picture : ReadPictures(list, 0, false)) {
        header += "inline constexpr uint8_t " + picture.name.ToUTF8() + "[] = {";
        for (const uint8_t byte : ToMask(picture.Draw(PathPicture::Edge::None)))
            header += std::to_string(byte) + ",";
        header += "};\n";
    }
    return header + "} // namespace MarkMasks\n";
}

} // namespace

int main(int count, char** arguments) {
    const bool areMasks = count == 4 && std::string_view(arguments[1]) == "--masks";
    if (count != 3 && !areMasks) {
        std::fprintf(stderr,
                     "write_bundle MANIFEST.xml BUNDLE.ekrf\nwrite_bundle --masks LIST.txt HEADER.h\n");
        return 2;
    }
    try {
        // Source and target are the last two arguments in both forms, with or without --masks.
        const EkString source = EkFile::FromNative(arguments[count - 2]);
        Bytes written;
        if (areMasks)
            Append(written, MakeMasks(source));
        else
            written = MakeBundle(source);
        // The target is touched only now, when all bytes are made, so a failure while reading or
        // drawing leaves an existing file as it was.
        EkFile::Replace(EkFile::FromNative(arguments[count - 1]),
                        [&](EkStream& stream) { stream.Write(written.data(), int64_t(written.size())); });
    } catch (const EkException& failure) {
        std::fprintf(stderr, "write_bundle: %s\n", failure.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
