#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include <wx/bitmap.h>
#include <wx/image.h>

#include "framework/base/signal.h"
#include "graphics/bitmaps/graphic_file_path.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/model/setup_item.h"

/// Where a graphic's picture comes from.
struct PictureSource {
    quor::String path;
    std::optional<GraphicResizeParams> resizing = {};
    double factor = 1;  ///< by which a conversion has scaled the whole picture
    wxImage known = {}; ///< in place of a file that has gone

    /// Any thread may wait for it, which takes seconds for a photo. Throws a quor::Exception when there is no
    /// picture.
    EncodedPicture load(quor::WorkProgress* progress = nullptr) const;
};

/// One picture of a setup, or a temporary one that isn't in a setup yet. Others refer to it by the name of
/// its file, which no other graphic of the setup has. GraphicModel owns it, and destroys it when the step
/// ends that removed its item.
///
/// The picture is decoded when it is first asked for, which never changes the setup. A graphic belongs to the
/// thread of its setup, and so do the images that it answers: other threads get `copyPixels` of them. Only
/// the UI thread may ask for bitmaps.
///
/// Each edit is one undo step, and throws a quor::Exception before it has changed anything.
class Graphic final : public quor::GuardedObject {
  public:
    /// For an item of TID_BITMAP.
    static std::unique_ptr<Graphic> fromItem(const quor::RCPtr<SetupItem>& item);
    static std::unique_ptr<Graphic> newFromPicture(Setup& setup, const quor::String& fileName,
                                                   const EncodedPicture& picture);
    /// Answers the same object.
    static std::unique_ptr<Graphic> newFromTemporary(Setup& setup, std::unique_ptr<Graphic> temporary);
    static std::unique_ptr<Graphic> temporaryFromBitmap(const quor::String& fileName, const wxImage& image);
    static std::unique_ptr<Graphic> temporaryFromFile(const quor::String& path);

    /// The picture or the file's name is another one now. Comes with the setup's events.
    quor::Signal<> changed;

    /// Null for a temporary.
    const quor::RCPtr<SetupItem>& item() const { return bitmapItem; }
    const GraphicFilePath& filePath() const;
    PictureSource source() const;
    /// The file's name without its folder.
    quor::String name() const { return filePath().fileName(); }
    /// The file that it is made from: for a rescaled graphic that of the original.
    quor::String sourceFileName() const;
    /// Whether that file is there, or the original is another graphic of the setup.
    bool hasSource() const;
    /// How it was rescaled; null when it wasn't.
    quor::RCPtr<SetupItem> templateItem() const;
    /// The item that holds the picture's bytes. In old setups it is the graphic's own.
    quor::RCPtr<SetupItem> streamItem() const;

    // The picture. One that can't be loaded is invalid, and 0 by 0 pixels.

    bool isOk() const { return image().IsOk(); }
    /// Empty when it is fine.
    const quor::String& loadError() const { return picture().error; }
    wxSize size() const { return isOk() ? image().GetSize() : wxSize(); }
    int width() const { return size().x; }
    int height() const { return size().y; }
    const wxImage& image() const { return picture().image; }
    /// The picture with its bytes, without decoding or encoding it here: any thread may call the function,
    /// which throws a quor::Exception without a picture.
    std::function<EncodedPicture(quor::WorkProgress*)> encoder() const;
    /// What any thread can make of the stored bytes.
    struct Decoded {
        size_t fingerprint;
        std::string hash;
        wxImage image;
    };
    /// Null for a picture that is known or quickly decoded.
    std::function<Decoded()> decoder() const;
    /// Has no effect on a picture that has changed or come meanwhile.
    void take(const Decoded& decoded);
    /// As the display shows it: without alpha where it has none.
    const wxImage& displayImage() const;
    const wxBitmap& bitmap() const;
    /// As large as fits into a size without distortion, and at least one pixel.
    wxBitmap scaledBitmap(wxSize bounds) const;
    /// The SHA-1 of the stored bytes, or of the pixels where none are stored, as 40 hexadecimal digits.
    const std::string& hash() const { return picture().hash; }
    std::string cacheKey(wxSize size) const;

    /// In bytes, in the setup and in the display's memory. Both are 0 for a temporary.
    uint32_t storedSize() const;
    uint64_t uncompressedSize() const;
    bool isDithered() const;

    // Edits

    void setDithered(bool isOn);
    /// Writes the picture as it is kept today. False for a temporary and without a picture.
    bool store();
    /// Stores the picture of a graphic that has only a file's name. Whether it did.
    bool convertFromFile();
    /// Takes what its source file holds now.
    void reloadFrom(const EncodedPicture& picture);
    void reloadFromSource() { reloadFrom(source().load()); }
    /// Takes the picture and the name of another file, and keeps its users. Where the setup has a graphic of
    /// that file already, this one is merged into it.
    void replaceFile(const quor::String& path, const EncodedPicture& picture);
    void replaceFile(const quor::String& path) { replaceFile(path, PictureSource{path}.load()); }
    /// Hands all users to another graphic's item, and leaves the setup.
    void mergeInto(const SetupItem& target);
    /// Its users have no graphic afterwards.
    void removeFromSetup();
    /// Makes a reference of an item lead here. What fits already isn't written.
    void referFrom(SetupItem& user, uint16_t referenceNumber) const;

    /// Takes in what has changed at the item, and emits `changed` if that shows. Whether it did.
    bool reload();

  private:
    struct Picture {
        wxImage image;
        std::string hash;
        quor::String error;
        wxImage opaqueImage; // these three are made when needed
        wxBitmap bitmap;
        wxBitmap opaqueBitmap;
    };

    Graphic() = default;

    bool isInSetup() const { return bitmapItem && bitmapItem->isValid(); }
    /// The other graphic of the setup that this one is rescaled from; null when it was a file.
    std::unique_ptr<Graphic> original() const;
    bool hidesAlpha() const;
    Picture& picture() const;
    Picture load() const;
    static Picture unstoredPicture(const wxImage& image);
    /// Changes with everything that the picture and its name are read from.
    size_t fingerprint() const;
    void write(const quor::String& fileName, const EncodedPicture& picture);

    quor::RCPtr<SetupItem> bitmapItem;
    mutable GraphicFilePath path;
    mutable std::optional<Picture> loaded;
    mutable size_t loadedFingerprint = 0; ///< a picture that was written needn't be decoded again
    size_t announcedFingerprint = 0;
};

/// The item of the setup's graphic with this file name; null when there is none.
quor::RCPtr<SetupItem> findGraphicItem(const Setup& setup, const quor::String& fileName);
