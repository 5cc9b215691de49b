/*
 * Saves what gauges need besides themselves as stored items and rebuilds it in a setup. Storing
 * walks an item's references and nested entries: input stages go into `inputs`, while graphics,
 * selectors, shared gradients and fonts go into `resources`. The restorer first adds graphics,
 * selectors and fonts to the setup and notes each under its stored name, then restore() points a
 * copy's references to them. Both directions rely on the same order of entries and stages. Equal
 * graphics and gradients of the setup are reused, and a different one of the same name makes the
 * new item take a numbered name.
 */
#include "gauges/gauge_resources.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "framework/base/numbers.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "gauges/page_scaling.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_holders.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/inputs_elsewhere.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/item_uuid.h"
#include "setup/store/store_tree_cursor.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

// ---- From the original gauge's setup

namespace {

// RID_CHANNEL is added where no reference has it, so its chain is looked up for each item.
std::vector<uint16_t> inputNumbersOf(const SetupItemAdaptor& gauge) {
    std::vector<uint16_t> numbers;
    for (const SetupItemAdaptor reference : gauge.childRange(TID_REFERENCE))
        numbers.push_back(reference.getValueOr<uint16_t>(VID_RID, 0));
    if (std::ranges::find(numbers, RID_CHANNEL) == numbers.end()) numbers.push_back(RID_CHANNEL);
    return numbers;
}

// Puts a stage and its sensor side by side into one element. Their types are written as numbers
// because restoring fetches both children by type. Without a sensor VID_REF is absent and is read
// back as 0.
void copyStage(const SetupItem& stage, SetupItemAdaptor element) {
    element.insertValueT<uint16_t>(VID_OUTPUT_TYPE, stage.getTid());
    stage.copyInto(element.storeItem());
    if (const RCPtr<SetupItem> sensor = stage.getReference(RID_SENSOR)) {
        element.insertValueT<uint16_t>(VID_REF, sensor->getTid());
        sensor->copyInto(element.storeItem());
    }
}

void storeInputChains(const RCPtr<SetupItem>& owner, SetupItemAdaptor inputs) {
    for (const uint16_t number : inputNumbersOf(owner.get())) {
        SetupItemAdaptor input = inputs.appendItem(TID_GROUP);
        input.insertValueT<uint16_t>(VID_RID, number);
        const auto stages = InputModifierChain(owner, number).stages();
        // Reversed, so that the stage next to the owner comes first. restoreInputs() starts at the
        // owner and hangs each further stage on the one before.
        for (const auto& stage : stages | std::views::reverse) copyStage(*stage, input.appendItem(TID_GROUP));
    }
    // The entries of the item's list, such as the lines of a graph, have inputs, too.
    for (uint32_t index = 0; index < owner->itemCount(TID_GROUP); ++index)
        storeInputChains(owner->itemAt(TID_GROUP, index), inputs.appendItem(TID_USER_MODIFIER));
}

// Copies an item to `place` unless one of its type has the same key there, so two gauges that show
// "lamp.png" store it once. Only the key is compared, not the contents.
void addResource(const SetupItemAdaptor& item, uint16_t keyVid, const SetupItemAdaptor& place) {
    const String key = item.getString(keyVid);
    for (const SetupItemAdaptor known : place.childRange(item.getTid()))
        if (known.getString(keyVid) == key) return;
    if (!VM5_copyItem(item.storeItem(), place.storeItem()))
        throw quor::Exception(translate("Could not copy %0").arg(key));
}

class ResourceCollector {
  public:
    explicit ResourceCollector(SetupItemAdaptor resources) : resources(std::move(resources)) {}

    /// Adds the resources of an item. Its graphics are added to `place`.
    void collect(const SetupItem& user, const SetupItemAdaptor& place) {
        for (const RCPtr<SetupItem>& reference : childrenOf(user, TID_REFERENCE)) {
            const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
            // Modifiers are skipped to reach the item behind them. They are stored separately by
            // storeInputChains().
            const RCPtr<SetupItem> used = InputModifierChain::skipModifiers(user.getReference(number));
            if (!used) continue;
            if (used->getTid() == TID_BITMAP) addResource(used.get(), VID_FILE_NAME, place);
            if (used->getTid() == TID_COLOUR_GRADIENT) addResource(used.get(), VID_NAME, resources);
            if (used->getTid() == TID_OUTPUT) addSelector(used);
        }
        for (const uint16_t part : {TID_GROUP, TID_COLOUR_GRADIENT})
            for (const RCPtr<SetupItem>& child : childrenOf(user, part)) collect(*child, place);
    }

  private:
    static std::vector<RCPtr<SetupItem>> childrenOf(const SetupItem& item, uint16_t tid) {
        const RCPtr<SetupGroup> group = item.findGroup(tid);
        return group ? group->items() : std::vector<RCPtr<SetupItem>>();
    }

    // Stores a channel only if its sensor is a selector. The new item holds the channel, the
    // selector, the channel's input chains and its graphics, so bringSelector() can take or leave
    // them together.
    void addSelector(const RCPtr<SetupItem>& channel) {
        const RCPtr<SetupItem> selection = channel->getReference(RID_SENSOR);
        if (!selection || selection->getTid() != TID_BITMAP_SEL) return;
        for (const SetupItemAdaptor known : resources.childRange(TID_BITMAP_SEL))
            if (known.getItem(TID_OUTPUT, 0).getString(VID_NAME) == channel->getString(VID_NAME)) return;
        SetupItemAdaptor selector = resources.appendItem(TID_BITMAP_SEL);
        channel->copyInto(selector.storeItem());
        selection->copyInto(selector.storeItem());
        storeInputChains(channel, selector.appendItem(TID_USER_MODIFIER));
        collect(*channel, selector); // no endless recursion: the selector is known by now
    }

    SetupItemAdaptor resources;
};

} // namespace

void storeGaugeResources(const RCPtr<SetupItem>& user, SetupItemAdaptor inputs, SetupItemAdaptor resources) {
    storeInputChains(user, std::move(inputs));
    ResourceCollector(resources).collect(*user, resources);
    for (const SetupItemAdaptor& font : embeddedFontsOf(user->getSetup(), fontHoldersOfGauge(user.get())))
        addResource(font, VID_FONT, resources);
}

// ---- Into another setup

namespace {

// Searches the whole tree, since gradients also lie within the stages of stored inputs and not
// just at the top.
bool holdsGradient(const SetupItemAdaptor& top, const String& name) {
    for (Velmora5::StoreTreeCursor cursor(top.storeItem()); cursor.item(); cursor.next()) {
        const SetupItemAdaptor item(cursor.item());
        if (item.getTid() == TID_COLOUR_GRADIENT && item.getString(VID_NAME) == name) return true;
    }
    return false;
}

bool isSamePreset(const SetupItemAdaptor& one, const SetupItemAdaptor& other) {
    ColourGradient colours, others;
    colours.readPresetItem(one);
    others.readPresetItem(other);
    return colours == others;
}

/// Returns the first name that suits, such as "Heat (2)" or "lamp (2).png".
String numberedName(const String& stem, const String& extension,
                    const std::function<bool(const String&)>& suits) {
    // Stops at the first name that suits, so the last call of `suits` is the one that returned
    // true. Both callers rely on this, as their test also notes the item found under the name.
    for (int number = 2;; ++number) {
        String name = stem + " (" + quor::formatInteger(number) + ")" + extension;
        if (suits(name)) return name;
    }
}

} // namespace

// Tries the graphic's own name, then numbered ones, until a name is free or belongs to the same
// picture. If the setup has another "lamp.png" but this picture as "lamp (2).png", that item is
// returned. If both differ, "lamp (3).png" is tried next.
RCPtr<SetupItem> bringGraphic(Setup& setup, const SetupItemAdaptor& graphic) {
    const String path = graphic.getString(VID_FILE_NAME);
    RCPtr<SetupItem> known;
    const auto suits = [&](const String& name) {
        known = findGraphicItem(setup, name);
        return !known || isSamePicture(graphic, known.get());
    };
    const String name =
        suits(path) ? path : numberedName(quor::fileStem(path), quor::fileExtension(path), suits);
    // Set by the last test: the item with the same picture, or null if the name is free.
    if (known) return known;
    const Velmora5::Session scratch;
    const SetupItemAdaptor copy(VM5_copyItem(graphic.storeItem(), scratch.root()));
    if (name != path) renameGraphicItem(copy, name);
    UuidRemap remap;
    refreshUuids(copy.storeItem(), remap);
    return setup.getRoot()->appendCopyOf(copy);
}

GaugeResourceRestorer::GaugeResourceRestorer(Setup& setup, SetupItemAdaptor resources)
    : setup(setup), resources(std::move(resources)) {
    // The parameter of the same name has been moved from, so the member is used here.
    bringGraphics(this->resources);
    for (const SetupItemAdaptor selector : this->resources.childRange(TID_BITMAP_SEL))
        bringSelector(selector);
    // Where the display has vector fonts, the map leads to the font embedded in the setup.
    // Otherwise it keeps the stored font, which restoreFonts() needs for the replacement.
    for (const SetupItemAdaptor font : this->resources.childRange(TID_GAUGE))
        if (font.getValueSize(VID_DATA) > 0)
            fonts[font.getString(VID_FONT)] =
                setup.getDisplayType().may_support_vector_fonts ? embedCopyOf(setup, font) : font;
}

// The key is the stored name, although the setup's item may have another. This is how
// restoreGraphics() notices renamed graphics.
void GaugeResourceRestorer::bringGraphics(const SetupItemAdaptor& place) {
    for (const SetupItemAdaptor graphic : place.childRange(TID_BITMAP))
        graphics[graphic.getString(VID_FILE_NAME)] = bringGraphic(setup, graphic);
}

void GaugeResourceRestorer::bringSelector(const SetupItemAdaptor& selector) {
    const SetupItemAdaptor channel = selector.getItem(TID_OUTPUT, 0),
                           selection = selector.getItem(TID_BITMAP_SEL, 0);
    const String name = channel.getString(VID_NAME);
    if (setup.findChannelItem(name) || !setup.getDisplayType().supportsSensor(TID_BITMAP_SEL)) return;
    // Only after the check above, so that a selector that is not brought leaves no graphics
    // behind.
    bringGraphics(selector);
    const Item copy = import(channel, name);
    const String selectionName = selection.getString(VID_NAME);
    // A reference into the map, so the import below is noted at once. A second channel with the
    // same selector finds it here and shares it.
    Item& sensor = selections[selectionName];
    if (!sensor)
        sensor =
            import(selection, makeUniqueName(setup, TID_BITMAP_SEL,
                                             {.prefix = selectionName + ".", .baseName = selectionName}));
    copy->setReference(RID_SENSOR, sensor);
    restoreGraphics(*copy);
    restoreInputs(copy, selector.getItem(TID_USER_MODIFIER, 0));
}

// `inputs` must be what was stored for the original of this copy, with the entries in the same
// order.
void GaugeResourceRestorer::restore(const Item& copy, const SetupItemAdaptor& inputs) {
    useNumbers(copy);
    restoreInputs(copy, inputs);
    restoreGraphics(*copy);
    restoreFills(*copy);
    restoreFonts(copy);
}

// Changes only references to graphics that were brought under another name. If "lamp.png" was
// added as "lamp (2).png", a reference to the former is redirected.
void GaugeResourceRestorer::restoreGraphics(const SetupItem& copy) {
    const auto childrenOf = [&](uint16_t tid) {
        const RCPtr<SetupGroup> group = copy.findGroup(tid);
        return group ? group->items() : std::vector<Item>();
    };
    for (const Item& reference : childrenOf(TID_REFERENCE)) {
        if (reference->getValueOr<uint16_t>(VID_REF, 0) != TID_BITMAP) continue;
        const String name = reference->getString(VID_FILE_NAME);
        const auto brought = graphics.find(name);
        if (brought != graphics.end() && brought->second->getString(VID_FILE_NAME) != name)
            updateReference(*reference, *brought->second);
    }
    for (const Item& entry : childrenOf(TID_GROUP)) restoreGraphics(*entry);
}

// Only fills with a shared preset are connected. The stored gradient is found by the name in the
// fill's reference, and without one the fill stays as it is.
void GaugeResourceRestorer::restoreFills(const SetupItem& copy) {
    const RCPtr<SetupGroup> fills = copy.findGroup(TID_COLOUR_GRADIENT);
    for (uint32_t index = 0; fills && index < fills->count(); ++index) {
        const Item fill = fills->itemAt(index), reference = fill->findReferenceItem(RID_SENSOR);
        const auto style = fill->getValueOr<ColourGradient::Style>(VID_COLOUR_GRADIENT, {});
        if (!reference || style != ColourGradient::Style::SharedPreset) continue;
        if (const auto copied = resources.findChild(TID_COLOUR_GRADIENT, reference->getUtf8String(VID_NAME)))
            fill->setReference(RID_SENSOR, gradientFor(copied));
    }
}

void GaugeResourceRestorer::restoreFonts(const Item& copy) {
    for (SetupItemAdaptor& holder : fontHoldersOfGauge(copy.get())) {
        if (!holder.getBool(VID_ANTI_ALIASED_FONT, false)) continue;
        const auto found = fonts.find(holder.getString(VID_FONT));
        const SetupItemAdaptor font = found == fonts.end() ? SetupItemAdaptor() : found->second;
        // Without vector fonts the holder gets a replacement even if its font was not stored;
        // `font` is then empty. With them, a font that was not stored leaves the holder unchanged.
        if (!setup.getDisplayType().may_support_vector_fonts)
            replaceVectorFont(holder,
                              font.getItem(TID_GROUP, holder.getValueOr<uint16_t>(VID_FONT_REF_INDEX, 0)));
        else if (font)
            holder.changeString(VID_FONT, font.getString(VID_FONT));
    }
}

// Rebuilds each chain from the owner towards the source. For stages A and B, the owner's reference
// is set to A and A's RID_INPUT to B, while B keeps the source it was copied with. An input
// without stages leaves the owner's reference alone.
void GaugeResourceRestorer::restoreInputs(const Item& owner, const SetupItemAdaptor& inputs) {
    for (const SetupItemAdaptor input : inputs.childRange(TID_GROUP)) {
        const InputModifierChain chain(owner, input.getValueOr<uint16_t>(VID_RID, 0));
        // The last stage keeps its reference to the source.
        InputModifierChain link = chain;
        for (const SetupItemAdaptor element : input.childRange(TID_GROUP)) {
            const auto copied = element.getItem(element.getValueOr<uint16_t>(VID_OUTPUT_TYPE, 0), 0);
            // The chain ends here, and the stage linked last keeps its own copied reference.
            if (!copied) break;
            const RCPtr<SetupItem> stage = import(copied, chain.newStageName());
            restoreSensor(*stage, element);
            link.getOwner()->setReference(link.getNumber(), stage);
            link = {stage, RID_INPUT};
        }
    }
    // Entries and stored inputs are paired by index, as storeInputChains() wrote them.
    for (uint32_t index = 0; index < owner->itemCount(TID_GROUP); ++index)
        if (const SetupItemAdaptor entryInputs = inputs.getItem(TID_USER_MODIFIER, index))
            restoreInputs(owner->itemAt(TID_GROUP, index), entryInputs);
}

// Returns the item in the setup, not the renamed one in the scratch session. Callers have to pass
// a name that is still free.
GaugeResourceRestorer::Item GaugeResourceRestorer::import(const SetupItemAdaptor& copied,
                                                          const String& name) {
    // The copy is renamed outside of the setup, so that references to the old name never find it.
    Velmora5::Session scratch;
    SetupItemAdaptor renamed(VM5_copyItem(copied.storeItem(), scratch.root()));
    renamed.setString(VID_NAME, name);
    // The original may be in the same setup, so the copy needs an identifier of its own.
    if (renamed.hasValue(VID_UUID_STR)) renamed.setUtf8(VID_UUID_STR, newUuidText());
    const Item brought = setup.getInfoItem()->appendCopyOf(renamed);
    useNumbers(brought);
    return brought;
}

// Chooses the sensor of an imported stage. An instance-bound type uses the setup's first item of
// that type, if there is one. Otherwise the stored sensor is imported under a name made from the
// stage's. If none was stored, the copied reference is removed.
void GaugeResourceRestorer::restoreSensor(SetupItem& stage, const SetupItemAdaptor& element) {
    using Style = ColourGradient::Style;
    const auto tid = element.getValueOr<uint16_t>(VID_REF, 0);
    const SetupItemAdaptor copied = element.getItem(tid, 0);
    const RCPtr<SetupItem> first = setup.getInfoItem()->itemAt(tid, 0);
    if (tid == TID_COLOUR_GRADIENT) {
        // A shared preset needs its stored gradient, while any other style is linked to the
        // setup's first gradient item. If the item needed is missing, the reference stays as
        // copied.
        const bool isNamed =
            stage.getValueOr<Style>(VID_COLOUR_GRADIENT, Style::Colour5) == Style::SharedPreset;
        if (isNamed ? bool(copied) : bool(first))
            stage.setReference(RID_SENSOR, isNamed ? gradientFor(copied) : first);
    } else if (first && isInstanceBoundSensorType(tid)) {
        stage.setReference(RID_SENSOR, first);
    } else if (copied) {
        const String name = stage.getString(VID_NAME);
        stage.setReference(
            RID_SENSOR, import(copied, makeUniqueName(setup, tid, {.prefix = name + ".", .baseName = name})));
    } else {
        stage.removeReference(RID_SENSOR);
    }
}

GaugeResourceRestorer::Item GaugeResourceRestorer::findGradient(const String& name) const {
    return setup.getInfoItem()->findLocalUtf8(TID_COLOUR_GRADIENT, VID_NAME, name.toUtf8());
}

// Looks each stored name up once and then answers from the map, so all users of a gradient get the
// same item.
GaugeResourceRestorer::Item GaugeResourceRestorer::gradientFor(const SetupItemAdaptor& copied) {
    const String name = copied.getString(VID_NAME);
    Item& gradient = gradients[name];
    if (gradient) return gradient;
    const auto suits = [&](const String& other) {
        // Writes straight into the map entry. A gradient that doesn't suit stays there only until
        // the next try, and the last try leaves an equal one or null.
        gradient = findGradient(other);
        if (gradient) return isSamePreset(copied, gradient.get());
        // A numbered name must not belong to another stored gradient either. If "Heat" and "Heat
        // (2)" are stored and the setup has only a different "Heat", the first becomes "Heat (3)",
        // and "Heat (2)" can keep its name.
        return other == name || !holdsGradient(resources, other);
    };
    const String own = suits(name) ? name : numberedName(name, {}, suits);
    if (!gradient) gradient = import(copied, own);
    return gradient;
}

// Has to run before a restorer gets the resources, since bringGraphic() compares and copies the
// pictures as they are then. Selectors keep graphics of their own, so they are visited, too.
void scaleGaugeResources(const SetupItemAdaptor& resources, const PageScaling& scaling) {
    if (!scaling) return;
    for (const SetupItemAdaptor graphic : resources.childRange(TID_BITMAP))
        scaleGraphicItem(graphic, scaling);
    for (const SetupItemAdaptor selector : resources.childRange(TID_BITMAP_SEL))
        for (const SetupItemAdaptor graphic : selector.childRange(TID_BITMAP))
            scaleGraphicItem(graphic, scaling);
}

void copyGaugeResources(Setup& target,
                        const std::vector<std::pair<RCPtr<SetupItem>, RCPtr<SetupItem>>>& copies,
                        const PageScaling& scaling) {
    // Declared first, so that it outlives the adaptors and the restorer, which work on items in
    // it.
    const Velmora5::Session scratch;
    SetupItemAdaptor resources = SetupItemAdaptor(scratch.root()).appendItem(TID_COPY_DATA);
    for (const auto& [original, copy] : copies)
        storeGaugeResources(original, resources.appendItem(TID_USER_MODIFIER), resources);
    scaleGaugeResources(resources, scaling);
    // The first original's display type stands for all, so the originals must come from setups
    // with the same one.
    if (!copies.empty())
        leaveOtherInputs(resources, copies.front().first->getSetup().getDisplayType(),
                         target.getDisplayType());
    GaugeResourceRestorer restorer(target, resources);
    // One inputs item was appended for each pair, in the order of `copies`, so the same index
    // finds it.
    for (uint32_t index = 0; index < copies.size(); ++index)
        restorer.restore(copies[index].second, resources.getItem(TID_USER_MODIFIER, index));
}
