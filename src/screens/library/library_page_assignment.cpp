#include "screens/library/library_page_assignment.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "gauges/gauge_copy_data.h"
#include "graphics/bitmaps/graphic.h"
#include "screens/screen_page.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/store/item_uuid.h"
#include "setup/store/setup_item_adaptor.h"

using quor::translate;

namespace {

/// A copy in a store of its own, in which all items have new identifiers.
SetupItemAdaptor renewedCopy(const SetupItem& original, const Velmora5::Session& scratch) {
    original.copyInto(scratch.root());
    SetupItemAdaptor copy = SetupItemAdaptor(scratch.root()).getItem(original.getTid(), 0);
    if (!copy) throw quor::Exception(scratch.lastErrorString());
    UuidRemap remap;
    refreshUuids(copy.storeItem(), remap);
    return copy;
}

quor::RCPtr<SetupItem> appendRenewedCopy(SetupItem& parent, const SetupItem& original) {
    const Velmora5::Session scratch;
    return parent.appendCopyOf(renewedCopy(original, scratch));
}

} // namespace

LibraryPageAssignment::LibraryPageAssignment(const ScreenPage& source, ScreenPage& target)
    : source(source), target(target) {}

void LibraryPageAssignment::assign() {
    if (&source == &target || !source.item()->isValid()) return;
    if (target.getSetup().getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("Can't import into a locked setup."));
    // It has only pictures of its pages.
    if (source.getSetup().getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("Can't import from a locked setup."));

    runAsStep(target.getSetup(), translate("Assign page from library"), [this] {
        replaceContents();
        if (&source.getSetup() != &target.getSetup()) copyResources();
    });
}

void LibraryPageAssignment::replaceContents() {
    // These tell what place the page has on the display, not what it shows.
    std::vector<uint16_t> keptVids{VID_IDNUM, VID_UUID_STR, VID_PREDEFINED};
    if (!target.supportsEnable()) keptVids.push_back(VID_ENABLED);

    const Velmora5::Session scratch;
    SetupItemAdaptor copy = renewedCopy(*source.item(), scratch);
    for (const uint16_t vid : keptVids) copy.deleteValue(vid);

    SetupItem& page = *target.item();
    page.deleteChildren();
    page.deleteValuesExcept(keptVids);
    page.copyFrom(copy);
}

void LibraryPageAssignment::copyResources() {
    chainOwners.clear();
    for (uint32_t index = 0; index < source.item()->itemCount(TID_GAUGE); ++index) {
        const Item gauge = source.item()->itemAt(TID_GAUGE, index);
        chainOwners.emplace_back(gauge, target.item()->itemAt(TID_GAUGE, index));
        copyReferenced(*gauge);
    }
    copyInputChains(target.getSetup(), chainOwners);
}

void LibraryPageAssignment::copyReferenced(const SetupItem& user) {
    for (uint32_t index = 0; index < user.itemCount(TID_REFERENCE); ++index) {
        const auto number = user.itemAt(TID_REFERENCE, index)->getValueOr<uint16_t>(VID_RID, 0);
        const Item used = InputModifierChain::skipModifiers(user.getReference(number));
        if (used && used->getTid() == TID_BITMAP) copyBitmapIfMissing(*used);
        if (used && used->getTid() == TID_OUTPUT) copySelectorIfMissing(used);
    }
    // The entries of its list, such as the lines of a graph.
    for (uint32_t index = 0; index < user.itemCount(TID_GROUP); ++index)
        copyReferenced(*user.itemAt(TID_GROUP, index));
}

void LibraryPageAssignment::copyBitmapIfMissing(const SetupItem& bitmap) {
    const Setup& setup = target.getSetup();
    if (!findGraphicItem(setup, bitmap.getString(VID_FILE_NAME))) appendRenewedCopy(*setup.getRoot(), bitmap);
}

void LibraryPageAssignment::copySelectorIfMissing(const Item& channel) {
    const Item selection = channel->getReference(RID_SENSOR);
    if (!selection || selection->getTid() != TID_BITMAP_SEL) return;
    const Setup& setup = target.getSetup();
    if (!setup.getDisplayType().supportsSensor(TID_BITMAP_SEL)) return;
    if (setup.findChannelItem(channel->getString(VID_NAME))) return;

    SetupItem& contents = *setup.getInfoItem();
    if (!contents.findLocalUtf8(TID_BITMAP_SEL, VID_NAME, selection->getString(VID_NAME).toUtf8()))
        appendRenewedCopy(contents, *selection);
    chainOwners.emplace_back(channel, appendRenewedCopy(contents, *channel));
    copyReferenced(*channel); // it is found by its name now, so a loop ends here
}
