#pragma once

#include "gui/EkContentData.h"

// A picture that users put into a folder, for it and all folders below: the file ".directoryicon", a PNG.
// Shared by all rows that show it; null: there is none.
using FolderPicture = std::shared_ptr<const EkBitmap>;

// `inherited` is that of the folder above.
FolderPicture FindFolderPicture(const EkString& folder, const FolderPicture& inherited);
// Looks at the folders above, too.
FolderPicture FindFolderPictureUpwards(const EkString& folder);

// The row of a folder, or of a file, which has no picture.
EkContentDataRef MakeFileContent(const EkString& name, bool isFolder, const FolderPicture& picture);
