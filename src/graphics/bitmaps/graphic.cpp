/*
 * Manages a picture that either belongs to an item of the setup or is a temporary without an item.
 * The picture is loaded on first use and kept with its hash, error and derived images.
 * Fingerprints of the item's values tell whether the kept picture is still current and whether a
 * change has been announced. Edits go through write(), which stores a PNG in a stream item below
 * the bitmap item and keeps the picture in memory. For slow pictures, encoder() and decoder()
 * return functions that carry their own data, and take() accepts a decoded result only if the item
 * hasn't changed.
 */
#include "graphics/bitmaps/graphic.h"

#include <algorithm>
#include <utility>

#include <boost/container_hash/hash.hpp>

#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/digests.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "widgets/graphics/cache_context.h"
#include "widgets/graphics/resize_image.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

uint32_t imageDataSize(const RCPtr<SetupItem>& item) {
    // The recorded size may differ from the bytes that are present, so the smaller one counts. A
    // missing item or size gives 0.
    return item ? std::min(item->getValueOr<uint32_t>(VID_DATA_SIZE, 0), item->getValueSize(VID_DATA)) : 0;
}

wxSize storedPixelSize(const SetupItem& item) {
    return {item.getValueOr<uint16_t>(VID_SIZEX, 0), item.getValueOr<uint16_t>(VID_SIZEY, 0)};
}

void requireImage(const wxImage& image, const char* function) {
    if (!image.IsOk()) throw quor::Exception(String("Invalid bitmap passed to Graphic::") + function);
}

void writeImageStream(SetupItem& graphic, const std::string& png) {
    // Exactly one stream item holds the picture.
    graphic.getGroup(TID_GRAPHIC_STREAM)->resize(1);
    if (!graphic.itemAt(TID_GRAPHIC_STREAM, 0)->insertData(png))
        throw quor::Exception(translate("Failed to store graphic"));
    // Removes the data from the bitmap item itself, so that an older picture doesn't remain beside
    // the stream.
    graphic.deleteValue(VID_DATA);
    graphic.deleteValue(VID_DATA_SIZE);
}

} // namespace

RCPtr<SetupItem> findGraphicItem(const Setup& setup, const String& fileName) {
    if (fileName.empty() || !setup.getRoot()) return nullptr;
    return setup.getRoot()->findLocalUtf8(TID_BITMAP, VID_FILE_NAME, fileName.toUtf8());
}

// ---- Making a graphic

std::unique_ptr<Graphic> Graphic::fromItem(const RCPtr<SetupItem>& item) {
    std::unique_ptr<Graphic> graphic(new Graphic);
    graphic->bitmapItem = item;
    // The present state counts as announced, so the first reload() reports only later changes.
    graphic->announcedFingerprint = graphic->fingerprint();
    return graphic;
}

std::unique_ptr<Graphic> Graphic::newFromPicture(Setup& setup, const String& fileName,
                                                 const EncodedPicture& picture) {
    std::unique_ptr<Graphic> graphic(new Graphic);
    // Adding the item and filling it form one step for undo.
    const SetupUndoScope scope(setup, translate("Add Graphic"));
    graphic->bitmapItem = setup.getRoot()->appendItem(TID_BITMAP);
    if (!graphic->bitmapItem) throw quor::Exception("Could not add new TID_BITMAP element");
    graphic->write(fileName, picture);
    graphic->announcedFingerprint = graphic->fingerprint();
    return graphic;
}

std::unique_ptr<Graphic> Graphic::newFromTemporary(Setup& setup, std::unique_ptr<Graphic> temporary) {
    // A null pointer takes the same way out as an invalid image.
    requireImage(temporary ? temporary->image() : wxImage(), "newFromBitmap");
    if (temporary->bitmapItem) throw quor::Exception("newFromTemporary: graphic is not a temporary");
    // Encodes before the item is added, so a failure here leaves the setup unchanged.
    const EncodedPicture picture(temporary->image());
    const String fileName = temporary->path.path();

    const SetupUndoScope scope(setup, translate("Add Graphic"));
    temporary->bitmapItem = setup.getRoot()->appendItem(TID_BITMAP);
    if (!temporary->bitmapItem) throw quor::Exception("Could not add new TID_BITMAP element");
    temporary->write(fileName, picture);
    temporary->announcedFingerprint = temporary->fingerprint();
    return temporary;
}

std::unique_ptr<Graphic> Graphic::temporaryFromBitmap(const String& fileName, const wxImage& image) {
    requireImage(image, "temporaryFromBitmap");
    std::unique_ptr<Graphic> graphic(new Graphic);
    graphic->path = GraphicFilePath(fileName);
    graphic->loaded = unstoredPicture(copyPixels(image));
    return graphic;
}

std::unique_ptr<Graphic> Graphic::temporaryFromFile(const String& path) {
    return temporaryFromBitmap(path, loadImageFile(path));
}

EncodedPicture PictureSource::load(quor::WorkProgress* progress) const {
    // A picture that is already known spares reading the file.
    const wxImage image = known.IsOk() ? known : loadImageFile(path);
    // A scale factor other than 1 takes precedence over resizing parameters.
    if (factor != 1) return EncodedPicture(scalePicture(image, factor), progress);
    return EncodedPicture(resizing ? resizing->apply(image) : image, progress);
}

// ---- What the setup holds

const GraphicFilePath& Graphic::filePath() const {
    if (!isInSetup()) return path;
    String stored = bitmapItem->getString(VID_FILE_NAME);
    // `path` only caches the item's file name. Comparing on each call also catches changes made
    // directly to the item, such as by undo.
    if (stored != path.path()) path = GraphicFilePath(std::move(stored));
    return path;
}

String Graphic::sourceFileName() const {
    const RCPtr<SetupItem> origin = templateItem();
    // A graphic made from another one names its origin in the template item. Others are their own
    // source.
    return origin ? origin->getString(VID_FILE_NAME) : filePath().path();
}

std::unique_ptr<Graphic> Graphic::original() const {
    // Only a name without a folder can refer to another graphic in the setup.
    if (!templateItem() || GraphicFilePath(sourceFileName()).hasFolder()) return nullptr;
    const RCPtr<SetupItem> item = findGraphicItem(bitmapItem->getSetup(), sourceFileName());
    // A graphic isn't its own original, even if the names are equal.
    return item && item != bitmapItem ? fromItem(item) : nullptr;
}

bool Graphic::hasSource() const {
    return GraphicFilePath(sourceFileName()).exists() || original();
}

PictureSource Graphic::source() const {
    PictureSource source{.path = sourceFileName()};
    if (const RCPtr<SetupItem> origin = templateItem()) {
        const auto resizing = GraphicResizeParams::readFrom(*origin);
        // The scale factor applies if the source has the graphic's own name or no target width is
        // stored. Otherwise the full resizing parameters apply.
        if (source.path == filePath().path() || resizing.targetWidth == 0)
            source.factor = resizing.scaleX;
        else
            source.resizing = resizing;
    }
    // The picture in the setup takes precedence over a file of the same name.
    if (const std::unique_ptr<Graphic> inSetup = original()) source.known = inSetup->image();
    return source;
}

RCPtr<SetupItem> Graphic::templateItem() const {
    return bitmapItem ? bitmapItem->itemAt(TID_TEMPLATE_FILE, 0) : nullptr;
}

RCPtr<SetupItem> Graphic::streamItem() const {
    const RCPtr<SetupItem> stream = bitmapItem ? bitmapItem->itemAt(TID_GRAPHIC_STREAM, 0) : nullptr;
    // Items without a stream hold the data themselves. The result is null only for a temporary.
    return stream ? stream : bitmapItem;
}

uint32_t Graphic::storedSize() const {
    return bitmapItem ? streamItem()->getValueSize(VID_DATA) : 0;
}

uint64_t Graphic::uncompressedSize() const {
    if (!isInSetup()) return 0;
    // Counts 2 or 4 bytes for each pixel: 800 x 480 pixels take 768,000 or 1,536,000 bytes.
    return uint64_t(width()) * height() * (bitmapItem->getSetup().getDisplayType().has16BitColour ? 2 : 4);
}

bool Graphic::isDithered() const {
    // Dithering is on unless the item says otherwise.
    return !bitmapItem || bitmapItem->getBool(VID_SMOOTH, true);
}

size_t Graphic::fingerprint() const {
    if (!isInSetup()) return 0;
    size_t value = std::hash<std::wstring_view>()(filePath().path().view());
    // The data can be in the bitmap item or in its stream, so both are included. Without a stream,
    // the same item is hashed twice, which does no harm.
    for (const uint16_t vid : {VID_SIZEX, VID_SIZEY, VID_DATA_SIZE, VID_DATA})
        for (const RCPtr<SetupItem>& holder : {bitmapItem, streamItem()})
            boost::hash_combine(value, holder->getValueHash(vid));
    return value;
}

bool Graphic::reload() {
    if (!isInSetup()) return false;
    const size_t present = fingerprint();
    // The two fingerprints serve different purposes. After write(), the loaded one is current, so
    // the picture stays, but the announced one is old, so `changed` is still emitted once.
    if (present != loadedFingerprint) loaded.reset();
    if (std::exchange(announcedFingerprint, present) == present) return false;
    changed.emit();
    return true;
}

// ---- The picture

Graphic::Picture& Graphic::picture() const {
    if (loaded) return *loaded;
    // Recorded before loading, so that a failed attempt also belongs to a known state of the item.
    loadedFingerprint = fingerprint();
    try {
        loaded = load();
    } catch (const std::exception& failure) {
        // Keeping the error avoids a new attempt at each call. The next one follows when reload()
        // finds a different fingerprint.
        loaded.emplace().error = failure.what();
    }
    if (!loaded->image.IsOk() && loaded->error.empty()) loaded->error = translate("Load failed");
    return *loaded;
}

Graphic::Picture Graphic::load() const {
    Picture result;
    if (!isInSetup()) return result;
    // The stream takes precedence over data in the bitmap item, and the file on disk is the last
    // resort.
    for (const RCPtr<SetupItem>& holder : {bitmapItem->itemAt(TID_GRAPHIC_STREAM, 0), bitmapItem}) {
        const uint32_t length = imageDataSize(holder);
        if (length == 0) continue;
        const Velmora5::StoredBytes stored = holder->getBytes(VID_DATA);
        // Bytes beyond the recorded size aren't part of the picture.
        const std::string_view bytes = std::string_view(stored.data(), stored.size()).substr(0, length);
        result.hash = quor::toHex(quor::Sha1::of(bytes));
        result.image = decodeImage(bytes);
        // Bytes that can't be decoded are raw pixels, or else a damaged PNG file.
        if (!result.image.IsOk() && !isPngSignature(bytes))
            result.image = imageFromRgb565(bytes, storedPixelSize(*bitmapItem));
        if (result.image.IsOk()) return result;
    }
    const wxImage image = readImageFile(filePath().path());
    // If the file can't be read either, the result has no valid image.
    return image.IsOk() ? unstoredPicture(image) : result;
}

Graphic::Picture Graphic::unstoredPicture(const wxImage& image) {
    const size_t count = size_t(image.GetWidth()) * image.GetHeight();
    quor::Sha1 digest;
    // The width is included because pictures of 2 x 3 and 3 x 2 pixels can have the same 18 colour
    // bytes. Together with the number of bytes, it also fixes the height.
    digest.update(std::to_string(image.GetWidth()) + ':');
    digest.update({reinterpret_cast<const char*>(image.GetData()), 3 * count});
    if (image.HasAlpha()) digest.update({reinterpret_cast<const char*>(image.GetAlpha()), count});
    Picture result;
    result.image = image;
    result.hash = quor::toHex(digest.finish());
    return result;
}

bool Graphic::hidesAlpha() const {
    if (!isOk() || !image().HasAlpha()) return false;
    // A temporary has no display type to ask, so its alpha channel counts as hidden.
    return !isInSetup() || !bitmapItem->getSetup().getDisplayType().alphaTransparency.canBeAvailable();
}

// Collects all data before it returns, so the returned function doesn't use this object and can
// run on another thread.
std::function<EncodedPicture(quor::WorkProgress*)> Graphic::encoder() const {
    const RCPtr<SetupItem> holder = isInSetup() ? streamItem() : nullptr;
    const Velmora5::StoredBytes stored = holder ? holder->getBytes(VID_DATA) : Velmora5::StoredBytes();
    // Without an item the size is 0, so the bytes are empty and the pixels below are used.
    std::string bytes(stored.data(), std::min<size_t>(stored.size(), imageDataSize(holder)));
    // Data already stored as PNG is passed on as it is, without decoding it first.
    if (isPngSignature(bytes))
        return [bytes = std::move(bytes)](quor::WorkProgress* progress) {
            return EncodedPicture(bytes, progress);
        };
    // Each call makes its own image from these pixels, since copying a wxImage isn't thread-safe.
    return [pixels = std::make_shared<const wxImage>(copyPixels(image()))](quor::WorkProgress* progress) {
        return EncodedPicture(*pixels, progress);
    };
}

// Returns null if there is nothing to decode, the picture is already loaded, or decoding is quick
// enough to do directly.
std::function<Graphic::Decoded()> Graphic::decoder() const {
    constexpr uint64_t quicklyDecoded = 1 << 20;
    const uint32_t length = isInSetup() && !loaded ? imageDataSize(streamItem()) : 0;
    if (length == 0) return nullptr;
    const wxSize pixels = storedPixelSize(*bitmapItem); // large plain pictures have few bytes, but are slow
    // A quarter of the pixel count is weighed against the limit of 1,048,576. A small file of 2048
    // x 2048 pixels just reaches it and is decoded directly, while a larger picture gets a
    // function.
    if (std::max<uint64_t>(length, uint64_t(pixels.x) * pixels.y / 4) <= quicklyDecoded) return nullptr;
    const auto stored = std::make_shared<const Velmora5::StoredBytes>(streamItem()->getBytes(VID_DATA));
    // The fingerprint travels with the result, so that take() can recognise an outdated one.
    return [stored, length, fingerprint = fingerprint()] {
        const std::string_view bytes(stored->data(), length);
        return Decoded{fingerprint, quor::toHex(quor::Sha1::of(bytes)), decodeImage(bytes)};
    };
}

void Graphic::take(const Decoded& decoded) {
    // Drops the result if the picture was loaded meanwhile or the item has changed since decoder()
    // was called.
    if (loaded || fingerprint() != decoded.fingerprint) return;
    if (!decoded.image.IsOk()) return void(picture()); // the picture may be stored in an older format
    loaded = Picture{.image = decoded.image, .hash = decoded.hash};
    loadedFingerprint = decoded.fingerprint;
}

const wxImage& Graphic::displayImage() const {
    if (!hidesAlpha()) return image();
    // Kept within the picture, so it disappears together with the image that it was made from.
    wxImage& opaque = picture().opaqueImage;
    if (!opaque.IsOk()) {
        opaque = image().Copy();
        opaque.ClearAlpha();
    }
    return opaque;
}

const wxBitmap& Graphic::bitmap() const {
    wxBitmap& made = picture().bitmap;
    // Made on first use. If the picture failed to load, the bitmap stays invalid.
    if (!made.IsOk() && isOk()) made = wxBitmap(image());
    return made;
}

wxBitmap Graphic::scaledBitmap(wxSize bounds) const {
    if (!isOk() || bounds == size()) return bitmap();
    // Computed in whole numbers: rounding could take a pixel from the side that fits exactly.
    const int64_t byWidth = int64_t(bounds.x) * height(), byHeight = int64_t(bounds.y) * width();
    // Comparing the cross products finds the tighter side without division. A picture of 400 x 300
    // in bounds of 200 x 200 gives 60,000 and 80,000, so the width fits exactly and the height is
    // 60,000 / 400 = 150.
    wxSize fitted = byWidth <= byHeight ? wxSize(bounds.x, int(byWidth / width()))
                                        : wxSize(int(byHeight / height()), bounds.y);
    // A picture of 1000 x 1 in bounds of 100 x 100 would otherwise get the height 0.
    fitted.IncTo({1, 1});

    qwx::CacheContext* const cache = qwx::CacheContext::current();
    // The key contains the hash of the content, so graphics with equal content share a scaled
    // bitmap and a changed picture gets a new one.
    const std::string key = cacheKey(fitted);
    wxBitmap scaled = cache ? cache->memory().find(key) : wxBitmap();
    if (scaled.IsOk()) return scaled;
    // Photos are first reduced by a whole factor, which makes scaling many times faster.
    const int step = std::min(width() / fitted.x, height() / fitted.y) / 2;
    // The reduced picture is still at least twice as large as the target, which leaves the final
    // scaling enough detail. For 4000 x 3000 to 200 x 150, the step is 10 and the intermediate
    // size 400 x 300.
    const wxImage source = step > 1 ? image().ShrinkBy(step, step) : image();
    scaled = wxBitmap(qwx::resizeImage(source, fitted));
    if (cache) cache->memory().store(key, scaled);
    return scaled;
}

std::string Graphic::cacheKey(wxSize size) const {
    return hash() + '-' + std::to_string(size.x) + 'x' + std::to_string(size.y);
}

// ---- Edits

void Graphic::write(const String& fileName, const EncodedPicture& picture) {
    // The item stores sides in 16 bits, so larger ones are limited to 65,535 instead of wrapping
    // around.
    const auto stored = [](int length) { return static_cast<uint16_t>(std::min(length, UINT16_MAX)); };
    bitmapItem->changeString(VID_FILE_NAME, fileName);
    bitmapItem->changeValueT<uint16_t>(VID_SIZEX, stored(picture.image.GetWidth()));
    bitmapItem->changeValueT<uint16_t>(VID_SIZEY, stored(picture.image.GetHeight()));
    writeImageStream(*bitmapItem, picture.png);
    // Keeps the encoded picture's image, so it needn't be decoded from the item again.
    loaded = Picture{.image = picture.image, .hash = picture.hash};
    // Must follow all changes of the item, since the fingerprint covers the name, the sizes and
    // the data.
    loadedFingerprint = fingerprint();
}

void Graphic::setDithered(bool isOn) {
    // An unchanged setting returns early and leaves no step for undo.
    if (!isInSetup() || isOn == isDithered()) return;
    const SetupUndoScope scope(*bitmapItem, translate("Set graphic dithering mode"));
    bitmapItem->insertValueT<bool>(VID_SMOOTH, isOn);
}

bool Graphic::store() {
    if (!isInSetup() || !isOk()) return false;
    const EncodedPicture present(image());
    const SetupUndoScope scope(*bitmapItem, translate("Add Graphic"));
    // Passes a copy of the name, because filePath() returns a reference to the cache, which can be
    // replaced while write() runs.
    write(String(filePath().path()), present);
    return true;
}

bool Graphic::convertFromFile() {
    // Converts only graphics without any stored data. isOk() comes last, since it may have to load
    // the file.
    if (!isInSetup() || imageDataSize(streamItem()) > 0 || imageDataSize(bitmapItem) > 0 || !isOk())
        return false;
    const SetupUndoScope scope(*bitmapItem, translate("Convert Graphic"));
    return store();
}

void Graphic::reloadFrom(const EncodedPicture& picture) {
    if (!isInSetup()) {
        // A temporary has no item, so only the picture in memory changes.
        loaded = unstoredPicture(picture.image);
        return;
    }
    const SetupUndoScope scope(*bitmapItem, translate("Add Graphic"));
    write(String(filePath().path()), picture);
}

void Graphic::replaceFile(const String& newPath, const EncodedPicture& picture) {
    if (!isInSetup()) {
        path = GraphicFilePath(newPath);
        loaded = unstoredPicture(picture.image);
        return;
    }
    const SetupUndoScope scope(*bitmapItem, translate("Replace graphic"));
    // If a graphic with the new name exists, it gets the picture and takes over this graphic's
    // users, so the name stays unique. If that is this graphic's own item, mergeInto() returns
    // without removing it.
    if (const RCPtr<SetupItem> holder = findGraphicItem(bitmapItem->getSetup(), newPath)) {
        fromItem(holder)->reloadFrom(picture);
        return mergeInto(*holder);
    }

    // The referrers are found by the old name, so they are collected before it changes.
    const std::vector<RCPtr<SetupItem>> referrers = bitmapItem->getReferrers();
    // The template described the old picture. Without it, sourceFileName() returns the new name.
    bitmapItem->deleteItems(TID_TEMPLATE_FILE);
    write(newPath, picture);
    // References contain the file name, so each must be renewed after the item has its new one.
    for (const RCPtr<SetupItem>& referrer : referrers) updateReference(*referrer, *bitmapItem);
}

void Graphic::mergeInto(const SetupItem& target) {
    if (!isInSetup() || &target == bitmapItem.get()) return;
    // Holds the item until the end, independently of the member.
    const RCPtr<SetupItem> own = bitmapItem;
    const SetupUndoScope scope(*own, translate("Merge graphics"));
    // The users must point to the target before the item is removed, or they would lose their
    // graphic.
    for (const RCPtr<SetupItem>& referrer : own->getReferrers()) updateReference(*referrer, target);
    own->remove();
}

void Graphic::removeFromSetup() {
    if (!isInSetup()) return;
    const RCPtr<SetupItem> own = bitmapItem;
    const SetupUndoScope scope(*own, translate("Delete graphic"));
    // Here the referrers are removed along with the graphic, whereas mergeInto() keeps them.
    own->removeReferrers();
    own->remove();
}

void Graphic::referFrom(SetupItem& user, uint16_t referenceNumber) const {
    // A temporary can't be referred to, so the user's reference is removed. An existing reference
    // to this item is left alone, which avoids a needless change of the setup.
    if (!isInSetup())
        user.removeReference(referenceNumber);
    else if (user.getReference(referenceNumber) != bitmapItem)
        user.createReference(referenceNumber, VID_FILE_NAME, *bitmapItem);
}
