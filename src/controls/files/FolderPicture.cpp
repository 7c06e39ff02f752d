#include "controls/files/FolderPicture.h"

#include "foundation/EkException.h"
#include "io/EkFile.h"

FolderPicture FindFolderPicture(const EkString& folder, const FolderPicture& inherited) {
    const EkString path = CombinePath(folder, u".directoryicon");
    if (folder.IsEmpty() || !EkFile::Exists(path)) return inherited;
    try {
        auto picture = std::make_shared<EkBitmap>();
        picture->LoadPNGFile(path);
        return picture;
    } catch (const EkException&) { // a damaged one counts as missing
        return inherited;
    }
}

FolderPicture FindFolderPictureUpwards(const EkString& folder) {
    for (EkString above = folder; !above.IsEmpty(); above = EkFile::GetDirectoryPart(above)) {
        if (FolderPicture picture = FindFolderPicture(above, nullptr)) return picture;
        if (above == u"/") break;
    }
    return nullptr;
}

EkContentDataRef MakeFileContent(const EkString& name, bool isFolder, const FolderPicture& picture) {
    EkContentDataRef content =
        EkContentDataRef::ConstructText(name, EkDrawer::TextMiddle | EkDrawer::SingleLine);
    content->alignment = EkAlignment::Left;
    if (picture) {
        content->image = picture.get();
        content->keptAlive = picture;
    } else if (isFolder) {
        content->image = EkStdIcon::Directory;
    }
    return content;
}
