// Makes a resource set of a manifest and the files beside it:
//   write_bundle MANIFEST.xml BUNDLE.ekrf

#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkResourceSet.h"
#include "io/EkStdFileStream.h"

#include <cstdio>

namespace {

EkMemoryStream Read(const EkString& path) {
    EkStdFileStream file(path, EkFileMode::Read);
    std::vector<uint8_t> bytes(size_t(file.GetSize()));
    file.ReadRequired(bytes.data(), int64_t(bytes.size()));
    EkMemoryStream contents;
    contents.SetBuffer(EkSharedBuffer(std::move(bytes)));
    return contents;
}

void WriteBundle(const EkString& manifest, const EkString& target) {
    EkXMLItem document;
    document.LoadFromFile(manifest);
    EkResourceSet bundle;
    bundle.GetManifest().SetName(document.GetName());
    for (const auto& element : document.GetRequiredSubItem(u"resources").GetItems()) {
        if (const EkString* const file = element->FindAttribute(u"file"))
            bundle.Add(element->GetName(), element->GetRequiredAttribute(u"id"),
                       Read(ResolveRelativeToFile(*file, manifest)).GetBytes());
        else
            bundle.GetManifest()
                .GetOrAddSubItem(u"resources")
                .AppendSubItem(element->GetName())
                .Copy(*element);
    }
    EkFile::Replace(target, [&](EkStream& stream) { bundle.Save(stream, EkResourceSet::Manifest::Plain); });
}

} // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "write_bundle MANIFEST.xml BUNDLE.ekrf\n");
        return 2;
    }
    try {
        WriteBundle(EkFile::FromNative(arguments[1]), EkFile::FromNative(arguments[2]));
    } catch (const EkException& failure) {
        std::fprintf(stderr, "write_bundle: %s\n", failure.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
