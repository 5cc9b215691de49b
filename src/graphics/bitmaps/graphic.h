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
    double factor = 1;  ///< the picture's scale after its page was fitted to another display
    wxImage known = {}; ///< used instead of a file if the source is another graphic of the setup

    /// Loads, resizes and encodes the picture, on any thread. This takes seconds for a photo. Throws a
    /// quor::Exception if there is no picture.
    EncodedPicture load(quor::WorkProgress* progress = nullptr) const;
};

/// A picture of a setup, or a temporary picture that isn't in a setup yet. Gauges and selectors refer to it
/// by its file name, which is unique in the setup. GraphicModel owns it.
///
/// The picture is decoded at its first use. Use a graphic and its images only on the thread of its setup;
/// give other threads copies made by `copyPixels`. Use bitmaps only on the UI thread.
///
/// Each edit is one undo step. An edit whose picture can't be loaded throws a quor::Exception and changes
/// nothing.
class Graphic final : public quor::GuardedObject {
  public:
    /// Makes the graphic of an item of TID_BITMAP.
    static std::unique_ptr<Graphic> fromItem(const quor::RCPtr<SetupItem>& item);
    static std::unique_ptr<Graphic> newFromPicture(Setup& setup, const quor::String& fileName,
                                                   const EncodedPicture& picture);
    /// Adds a temporary graphic to the setup, and returns the same object.
    static std::unique_ptr<Graphic> newFromTemporary(Setup& setup, std::unique_ptr<Graphic> temporary);
    static std::unique_ptr<Graphic> temporaryFromBitmap(const quor::String& fileName, const wxImage& image);
    static std::unique_ptr<Graphic> temporaryFromFile(const quor::String& path);

    /// Emitted when the picture or the file name has changed.
    quor::Signal<> changed;

    /// Null for a temporary graphic.
    const quor::RCPtr<SetupItem>& item() const { return bitmapItem; }
    const GraphicFilePath& filePath() const;
    PictureSource source() const;
    /// The file's name without its folder.
    quor::String name() const { return filePath().fileName(); }
    /// Returns the name of the file that the picture is made from: for a rescaled graphic, the original's.
    quor::String sourceFileName() const;
    /// True if the source file exists, or the original is another graphic of the setup.
    bool hasSource() const;
    /// Returns the item that tells how the graphic was rescaled; null if it wasn't.
    quor::RCPtr<SetupItem> templateItem() const;
    /// Returns the item that holds the picture's bytes. In old setups, this is the graphic's own item.
    quor::RCPtr<SetupItem> streamItem() const;

    // The picture. If it can't be loaded, the image is invalid and the size is 0 by 0.

    bool isOk() const { return image().IsOk(); }
    /// Returns why the picture can't be loaded; empty if it can.
    const quor::String& loadError() const { return picture().error; }
    wxSize size() const { return isOk() ? image().GetSize() : wxSize(); }
    int width() const { return size().x; }
    int height() const { return size().y; }
    const wxImage& image() const { return picture().image; }
    /// Returns a function that makes the picture with its PNG bytes. Any thread may call the function, which
    /// throws a quor::Exception if there is no picture.
    std::function<EncodedPicture(quor::WorkProgress*)> encoder() const;
    /// The result of the function that `decoder` returns.
    struct Decoded {
        size_t fingerprint;
        std::string hash;
        wxImage image;
    };
    /// Returns a function that decodes a large picture on any thread. Null if that isn't necessary.
    std::function<Decoded()> decoder() const;
    /// Takes over a decoded picture, unless the graphic has been loaded or changed in the meantime.
    void take(const Decoded& decoded);
    /// Returns the picture as the display shows it: without alpha channel if the display has no transparency.
    const wxImage& displayImage() const;
    const wxBitmap& bitmap() const;
    /// Returns the picture scaled to fit into the bounds without distortion.
    wxBitmap scaledBitmap(wxSize bounds) const;
    /// The SHA-1 of the picture, as 40 hexadecimal digits.
    const std::string& hash() const { return picture().hash; }
    std::string cacheKey(wxSize size) const;

    /// These two functions return the picture's size in bytes: in the setup, and in the display's memory.
    uint32_t storedSize() const;
    uint64_t uncompressedSize() const;
    bool isDithered() const;

    // Edits

    void setDithered(bool isOn);
    /// Stores the picture in the present format. Returns false if that isn't possible.
    bool store();
    /// Stores the picture if the setup holds only the name of its file. Returns true if the picture was
    /// stored.
    bool convertFromFile();
    /// Replaces the picture, and keeps the file name.
    void reloadFrom(const EncodedPicture& picture);
    void reloadFromSource() { reloadFrom(source().load()); }
    /// Replaces the picture and the file name. If another graphic has the new name already, this graphic is
    /// merged into it.
    void replaceFile(const quor::String& path, const EncodedPicture& picture);
    void replaceFile(const quor::String& path) { replaceFile(path, PictureSource{path}.load()); }
    /// Makes all users of this graphic use the target, and removes this graphic from the setup.
    void mergeInto(const SetupItem& target);
    /// Removes the graphic from the setup. Its users have no graphic afterwards.
    void removeFromSetup();
    /// Makes a reference of an item lead to this graphic. Removes the reference if this graphic isn't in the
    /// setup.
    void referFrom(SetupItem& user, uint16_t referenceNumber) const;

    /// Returns true and emits `changed` if the picture or the file name has changed in the setup.
    bool reload();

  private:
    struct Picture {
        wxImage image;
        std::string hash;
        quor::String error;
        wxImage opaqueImage; // made when needed, like the bitmap
        wxBitmap bitmap;
    };

    Graphic() = default;

    bool isInSetup() const { return bitmapItem && bitmapItem->isValid(); }
    /// Returns the graphic of the setup that this one was rescaled from; null if it was made from a file.
    std::unique_ptr<Graphic> original() const;
    bool hidesAlpha() const;
    Picture& picture() const;
    Picture load() const;
    static Picture unstoredPicture(const wxImage& image);
    /// Returns a hash of all values from which the picture and its name are read.
    size_t fingerprint() const;
    void write(const quor::String& fileName, const EncodedPicture& picture);

    quor::RCPtr<SetupItem> bitmapItem;
    mutable GraphicFilePath path;
    mutable std::optional<Picture> loaded;
    mutable size_t loadedFingerprint = 0; ///< the fingerprint that belongs to `loaded`
    size_t announcedFingerprint = 0;
};

/// Returns the item of the setup's graphic with this file name; null if there is none.
quor::RCPtr<SetupItem> findGraphicItem(const Setup& setup, const quor::String& fileName);
