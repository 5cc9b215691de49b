/*
 * Presents the bitmap group of a setup as a list, and adds new graphics to it in undo steps. The
 * setup's items are the data; a source object is made for each on demand and cached, and lookups
 * by row or name end in `sourceForItem`. Events of the group drop the sources of removed items and
 * tell views which rows moved, while events inside an item reload that graphic alone. Pictures
 * that need decoding are handed to a background service, and `changed` is emitted when one is
 * ready.
 */
#include "graphics/bitmaps/graphic_model.h"

#include "framework/base/numbers.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/row_places.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_input_model.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::GuardedPtr;
using quor::ModelIndex;
using quor::RCPtr;
using quor::String;
using quor::translate;

// ---- GraphicSourceModel

String GraphicSourceModel::nameAt(int row) const {
    const GuardedPtr<GraphicSource> source = sourceAt(row);
    return source ? source->displayName() : String();
}

GuardedPtr<Graphic> GraphicSourceModel::graphicAt(int row) const {
    const GuardedPtr<GraphicSource> source = sourceAt(row);
    return source ? source->graphicAt(0) : nullptr;
}

bool GraphicSourceModel::isSelectorRow(int row) const {
    const GuardedPtr<GraphicSource> source = sourceAt(row);
    return source && source->isInput();
}

ModelIndex GraphicSourceModel::findByName(const String& name) const {
    for (int row = 0, rows = rowCount(); row < rows; ++row)
        if (nameAt(row) == name) return index(row, 0);
    return {};
}

ModelIndex GraphicSourceModel::findBySource(const GuardedPtr<GraphicSource>& source) const {
    // An empty pointer must find nothing, although a GraphicListModel can have rows whose source
    // is empty too.
    for (int row = 0, rows = source ? rowCount() : 0; row < rows; ++row)
        if (sourceAt(row) == source) return index(row, 0);
    return {};
}

String GraphicSourceModel::getText(const ModelIndex& index, quor::ValueRole role) const {
    const GuardedPtr<GraphicSource> source = sourceAt(index.row());
    return source ? source->text(role) : String();
}

int GraphicSourceModel::columnCount(const ModelIndex&) const {
    return 1;
}

// ---- GraphicModel

GraphicModel::GraphicModel(Setup& setup)
    : setup(setup), group(setup.getGroup(TID_BITMAP)), listed(group->items()) {
    // `listed` already holds the current items here, so the first event has an order to compare
    // with. The destructor has to undo this call, since the group is reference-counted and may
    // outlive the model.
    group->addListener(this);
}

GraphicModel::~GraphicModel() {
    group->removeListener(this);
}

int GraphicModel::rowCount(const ModelIndex& parent) const {
    return parent.isNull() ? static_cast<int>(group->count()) : 0;
}

GuardedPtr<GraphicSource> GraphicModel::sourceAt(int row) const {
    return row < 0 ? nullptr : sourceForItem(group->itemAt(row));
}

GuardedPtr<GraphicSource> GraphicModel::sourceForItem(const RCPtr<SetupItem>& item) const {
    if (!item || !item->isValid() || item->getTid() != TID_BITMAP) return nullptr;
    const auto known = sources.find(item.get());
    return known != sources.end() ? known->second.get() : makeSource(Graphic::fromItem(item));
}

// A view may ask again each time it paints. `decoding` makes sure that a picture has one job at a
// time: while it runs, the answer is false. A graphic without a decoder has nothing to wait for.
bool GraphicModel::prepareToDraw(Graphic& graphic) {
    const SetupItem* const item = graphic.item().get();
    if (decoding.contains(item)) return false;
    const auto decoder = graphic.decoder();
    if (!decoder) return true;
    if (!decoders) decoders = std::make_unique<quor::AsyncService>(nullptr, 1);
    decoding.insert(item);
    // The callbacks use the item's address just as a key, as the item may be gone by then, and
    // reach the graphic by a guarded pointer. Both must erase the key, or else this function would
    // return false for the item from then on.
    decoders->post(
        this, decoder,
        [this, item, taker = GuardedPtr(&graphic)](const Graphic::Decoded& decoded) {
            decoding.erase(item);
            if (taker) taker->take(decoded);
            notifyChanged();
        },
        [this, item](const quor::Exception&) { decoding.erase(item); });
    return false;
}

// Items of other groups, such as the template items inside a graphic, give -1 as well.
int GraphicModel::rowOfItem(const RCPtr<SetupItem>& item) const {
    return item && item->getGroup() == group ? item->indexInGroup() : -1;
}

GuardedPtr<GraphicSource> GraphicModel::findSourceByName(const String& fileName) const {
    return sourceForItem(findGraphicItem(setup, fileName));
}

GuardedPtr<Graphic> GraphicModel::findGraphic(const String& fileName) const {
    const GuardedPtr<GraphicSource> source = findSourceByName(fileName);
    return source ? source->graphicAt(0) : nullptr;
}

// An exact match wins. Otherwise the first graphic made from this file counts if it fills the
// screen or is used on a page. On an 800 x 480 display, a version of that size is found for its
// original's path, but a 64 x 32 version only if a page refers to it.
String GraphicModel::nameOfFile(const String& path) const {
    if (findGraphicItem(setup, path)) return path;
    const wxSize screen(int(setup.getDisplayType().width), int(setup.getDisplayType().height));
    for (int row = 0; row < rowCount(); ++row) {
        const GuardedPtr<Graphic> graphic = graphicAt(row);
        const RCPtr<SetupItem> origin = graphic->templateItem();
        if (!origin || graphic->sourceFileName() != path) continue;
        const auto resizing = GraphicResizeParams::readFrom(*origin);
        const bool fillsScreen = wxSize(resizing.targetWidth, resizing.targetHeight) == screen;
        // A graphic that was resized for the entries of a selector may show only a part of the file.
        const bool isOnPage = graphic->item()->hasReferrer(
            [](SetupItem& reference) { return bool(reference.findAncestorOfTid(TID_SCREEN_PAGES)); });
        if (fillsScreen || isOnPage) return nameAt(row);
    }
    return path;
}

// A known graphic tells its own source; any other name is taken as the path of a file.
PictureSource GraphicModel::sourceOf(const String& name) const {
    const GuardedPtr<Graphic> known = findGraphic(name);
    return known ? known->source() : PictureSource{name};
}

GuardedPtr<Graphic> GraphicModel::findOrCreateGraphic(const String& path) {
    const GuardedPtr<Graphic> known = findGraphic(nameOfFile(path));
    return known ? known : addGraphicFromFile(path)->graphicAt(0);
}

GuardedPtr<GraphicSource> GraphicModel::addGraphicFromFile(const String& path, const String& displayName) {
    const String name = displayName.empty() ? nameOfFile(path) : displayName;
    // Without a display name, `name` may be that of a resized version, whose own source is then
    // loaded instead of the plain file. Loading comes before any change, so an exception leaves
    // the setup as it was.
    return addPicture(name, (displayName.empty() ? sourceOf(name) : PictureSource{path}).load());
}

GuardedPtr<GraphicSource> GraphicModel::addPicture(const String& name, const EncodedPicture& picture) {
    // Reusing the graphic keeps names unique. This case returns before the "Add Graphic" step is
    // opened.
    if (const GuardedPtr<GraphicSource> known = findSourceByName(name)) {
        known->graphicAt(0)->reloadFrom(picture);
        return known;
    }
    const SetupUndoScope scope(setup, translate("Add Graphic"));
    return makeSource(Graphic::newFromPicture(setup, name, picture));
}

GuardedPtr<GraphicSource> GraphicModel::addTemporary(std::unique_ptr<Graphic> temporary) {
    const SetupUndoScope scope(setup, translate("Add Graphic"));
    return makeSource(Graphic::newFromTemporary(setup, std::move(temporary)));
}

GuardedPtr<GraphicSource> GraphicModel::addRescaledGraphic(const GraphicResizeParams& params,
                                                           const Graphic& original) {
    return addRescaledGraphic(params, original, EncodedPicture(params.apply(original.image())));
}

GuardedPtr<GraphicSource> GraphicModel::addRescaledGraphic(const GraphicResizeParams& params,
                                                           const Graphic& original,
                                                           const EncodedPicture& rescaled) {
    // Groups the new graphic and its template item into one undo step.
    const SetupUndoScope scope(setup, translate("Add Rescaled Graphic"));
    std::unique_ptr<Graphic> graphic =
        Graphic::newFromPicture(setup, freeRescaledName(original.name(), params), rescaled);
    // This child item records the original's path and the target size, by which `nameOfFile`
    // recognizes the graphic later.
    const RCPtr<SetupItem> origin = graphic->item()->appendItem(TID_TEMPLATE_FILE);
    origin->setString(VID_FILE_NAME, original.filePath().path());
    params.saveTo(*origin);
    return makeSource(std::move(graphic));
}

// For "logo.png" at 64 x 32 this tries "logo-64x32.png", then "logo-64x32-1.png",
// "logo-64x32-2.png" and so on, until the setup has no graphic of that name.
String GraphicModel::freeRescaledName(const String& originalName, const GraphicResizeParams& params) const {
    const String base = quor::fileStemAll(originalName) +
                        String("-%0x%1").arg(params.targetWidth).arg(params.targetHeight).text();
    const String extension = quor::fileExtension(originalName);
    String name = base + extension;
    for (int number = 1; findGraphicItem(setup, name); ++number)
        name = base + "-" + quor::formatInteger(number) + extension;
    return name;
}

GuardedPtr<GraphicSource> GraphicModel::makeSource(std::unique_ptr<Graphic> graphic) const {
    // The key has to be read before the graphic is moved away. If the item has a source already,
    // it is destroyed and replaced.
    std::unique_ptr<GraphicSourceFile>& source = sources[graphic->item().get()];
    source = std::make_unique<GraphicSourceFile>(std::move(graphic));
    return source.get();
}

// Handles two cases: a change of the group's list, and a change somewhere inside one graphic.
void GraphicModel::onNodeEvent(const SetupNodeEvent& event) {
    if (&event.getNode() == group.get()) {
        if (event.has(SetupNodeEvent::Removed))
            std::erase_if(sources, [](const auto& each) { return !each.first->isValid(); });
        // Tells views where the graphics are now, so that they stay selected when undo brings back others.
        const std::vector<RCPtr<SetupItem>> before = std::exchange(listed, group->items());
        tellMovedRows({}, quor::placesOfRows(before, listed, [](const auto& item) { return item.get(); }));
        return notifyChanged();
    }
    // An event without an item is attributed to the parent of its node. From there the search goes
    // up to the graphic, so that a change in a template item reaches it too. A graphic without a
    // cached source has nothing to reload.
    const RCPtr<SetupItem> changedItem = event.getItem() ? event.getItem() : event.getNode().getParent();
    const auto known = sources.find(changedItem ? changedItem->findAncestorOfTid(TID_BITMAP).get() : nullptr);
    if (known != sources.end() && known->second->graphicAt(0)->reload()) notifyChanged();
}

namespace {

/// Stores the pictures of graphics that hold only a file name. This is done while the setup is loaded: later,
/// it would be an undo step that the user didn't make.
void convertGraphicsWithoutData(Setup& setup, const GraphicModel& graphics) {
    // Previews and locked setups are left unchanged.
    if (setup.getOpenMode() == Setup::OpenMode::Preview || setup.getSetupKind() == Setup::Kind::Locked)
        return;
    for (int row = 0; row < graphics.rowCount(); ++row)
        if (graphics.graphicAt(row)->convertFromFile()) setup.reportAutomaticFix();
}

} // namespace

// The order of the stages matters: the constructor of GraphicInputModel fetches the GraphicModel
// from the setup, so that has to be attached already. The conversion runs right after attaching,
// because it goes through the model's rows.
void plugInGraphics() {
    addSetupStep(SetupStage::GraphicModel, [](Setup& setup) {
        convertGraphicsWithoutData(setup, setup.attach(std::make_shared<GraphicModel>(setup)));
    });
    addSetupStep(SetupStage::GraphicInputs,
                 [](Setup& setup) { setup.attach(std::make_shared<GraphicInputModel>(setup)); });
}
