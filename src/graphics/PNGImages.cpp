/*
 * Reads and writes PNG pictures for EkBitmap through libpng, with the whole file held in memory.
 * Loading reads the header, creates a bitmap of that size, decodes straight into its rows and
 * swaps it in at the end. Saving encodes into a byte vector before anything is written out.
 * Functions with setjmp turn libpng's errors into false, which their callers turn into an
 * EkException.
 */
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "graphics/EkBitmap.h"
#include "graphics/ImageFile.h"
#include "io/EkFile.h"
#include "io/EkStdFileStream.h"

#include <cstring>
#include <new>

#include <png.h>

// libpng reports an error by jumping back to where setjmp stands. So the functions with setjmp hold nothing
// that needs a destructor, and the functions that libpng calls let no exception pass.
namespace {

// Notes in the codec whether the message begins with PLTE, then jumps to the latest setjmp,
// because libpng does not allow its error function to return.
void Fail(png_structp png, png_const_charp message) {
    *static_cast<bool*>(png_get_error_ptr(png)) = std::strncmp(message, "PLTE", 4) == 0;
    png_longjmp(png, 1);
}

void IgnoreWarning(png_structp, png_const_charp) {}

// Owns the two libpng structures for reading or writing. libpng keeps the address of
// paletteFailed, so a codec must stay where it was made and cannot be copied.
struct Codec {
    explicit Codec(bool writing) : writing(writing) {
        const auto create = writing ? png_create_write_struct : png_create_read_struct;
        png = create(PNG_LIBPNG_VER_STRING, &paletteFailed, Fail, IgnoreWarning);
        if (!png) throw EkException(Translate(u"Could not initialize libpng."));
        info = png_create_info_struct(png);
        if (info) return;
        // An exception from a constructor skips the destructor, so the structure already created
        // is released here.
        Destroy();
        throw EkException(Translate(u"Could not initialize libpng info structure."));
    }
    ~Codec() { Destroy(); }
    Codec(const Codec&) = delete;
    Codec& operator=(const Codec&) = delete;

    void Destroy() {
        if (writing)
            png_destroy_write_struct(&png, &info);
        else
            png_destroy_read_struct(&png, &info, nullptr);
    }

    png_structp png = nullptr;
    png_infop info = nullptr;
    bool paletteFailed = false; // what the last error was about

  private:
    const bool writing;
};

void ReadBytes(png_structp png, png_bytep target, size_t count) {
    auto& rest = *static_cast<std::span<const uint8_t>*>(png_get_io_ptr(png));
    if (count > rest.size()) png_error(png, "read error");
    std::memcpy(target, rest.data(), count);
    rest = rest.subspan(count);
}

// Whatever the file holds, its rows will arrive as blue, green, red and alpha of 8 bits each.
bool ReadHeader(png_structp png, png_infop info, std::span<const uint8_t>& file) {
    // Zero when the jump point is set, nonzero when Fail comes back to it. It is valid only while
    // this function runs, so ReadRows sets its own.
    if (setjmp(png_jmpbuf(png))) return false;
    png_set_read_fn(png, &file, ReadBytes);
    png_set_user_limits(png, largestImageSide, largestImageSide);
    // Texts and colour profiles are not even unpacked.
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
    png_read_info(png, info);
    png_set_scale_16(png);
    png_set_expand(png);
    png_set_gray_to_rgb(png);
    png_set_bgr(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    png_read_update_info(png, info);
    // libpng writes this many bytes to each row, so anything but four per pixel would not fit the
    // bitmap: a picture 100 wide has to give 400.
    return png_get_rowbytes(png, info) == png_get_image_width(png, info) * sizeof(EkColor);
}

bool ReadRows(png_structp png, png_bytepp rows) {
    if (setjmp(png_jmpbuf(png))) return false;
    png_read_image(png, rows);
    png_read_end(png, nullptr);
    return true;
}

void WriteBytes(png_structp png, png_bytep bytes, size_t count) {
    // The error is raised only after this lambda has ended, so the jump does not leave from inside
    // an exception handler.
    const auto append = [&]() noexcept {
        try {
            auto& file = *static_cast<std::vector<uint8_t>*>(png_get_io_ptr(png));
            file.insert(file.end(), bytes, bytes + count);
            return true;
        } catch (const std::bad_alloc&) {
            return false;
        }
    };
    if (!append()) png_error(png, "out of memory");
}

bool WritePicture(png_structp png, png_infop info, const EkBitmap& bitmap, std::vector<uint8_t>& file) {
    if (setjmp(png_jmpbuf(png))) return false;
    png_set_write_fn(png, &file, WriteBytes, nullptr);
    png_set_compression_level(png, 9);
    png_set_IHDR(png, info, png_uint_32(bitmap.GetWidth()), png_uint_32(bitmap.GetHeight()), 8,
                 PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    // The header promises red first while bitmap rows hold blue first, so libpng swaps the two as
    // it writes.
    png_set_bgr(png);
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        png_write_row(png, reinterpret_cast<png_const_bytep>(bitmap.GetRow(y)));
    png_write_end(png, nullptr);
    return true;
}

std::vector<uint8_t> Encode(const EkBitmap& bitmap) {
    if (bitmap.IsEmpty()) throw EkException(Translate(u"Empty image cannot be saved to PNG."));
    Codec codec(true);
    std::vector<uint8_t> file;
    if (!WritePicture(codec.png, codec.info, bitmap, file))
        throw EkException(Translate(u"Error saving a PNG file."));
    return file;
}

} // namespace

void EkBitmap::LoadPNG(EkStream& stream) {
    const std::vector<uint8_t> file = ReadImageFile(stream);
    // libpng keeps the address of this span from ReadHeader on, so it and the bytes must live
    // until ReadRows is done.
    std::span<const uint8_t> rest = file;
    Codec codec(false);
    const auto check = [&](bool success) {
        if (success) return;
        if (codec.paletteFailed) throw EkException(Translate(u"Error loading PNG palette."));
        throw EkException(Translate(u"Error loading a PNG file."));
    };
    check(ReadHeader(codec.png, codec.info, rest));
    EkBitmap loaded(int(png_get_image_width(codec.png, codec.info)),
                    int(png_get_image_height(codec.png, codec.info)));
    std::vector<png_bytep> rows;
    for (int y = 0; y < loaded.GetHeight(); ++y)
        rows.push_back(reinterpret_cast<png_bytep>(loaded.GetRow(y)));
    check(ReadRows(codec.png, rows.data()));
    // Comes last, so that a load that fails earlier leaves this bitmap as it was.
    Swap(loaded);
}

void EkBitmap::SavePNG(EkStream& stream) const {
    const std::vector<uint8_t> file = Encode(*this);
    stream.Write(file.data(), int64_t(file.size()));
}

void EkBitmap::LoadPNGFile(const EkString& path) {
    EkStdFileStream file(path, EkFileMode::Read);
    LoadPNG(file);
}

void EkBitmap::SavePNGFile(const EkString& path) const {
    // Encoded before Replace is called, so a picture that cannot be encoded fails before the file
    // is touched.
    const std::vector<uint8_t> file = Encode(*this);
    EkFile::Replace(path, [&](EkStream& stream) { stream.Write(file.data(), int64_t(file.size())); });
}
