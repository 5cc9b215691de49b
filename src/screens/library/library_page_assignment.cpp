/*
 * Replaces a page by way of a scratch store, where the copy is adapted to the target's setup
 * before the target changes. assign() refuses locked setups and then runs the work as one step:
 * replaceContents() comes first, then copyResources() if the setups differ, and the scaling last.
 * The later parts work on the gauges that replaceContents() has just put into the target.
 */
#include "screens/library/library_page_assignment.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "gauges/gauge_features.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_resources.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/inputs_elsewhere.h"
#include "setup/model/event_keys.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/store/item_uuid.h"
#include "setup/store/setup_item_adaptor.h"

using quor::translate;

namespace {

using Item = quor::RCPtr<SetupItem>;

/// Returns a copy in the scratch store, in which all items have new identifiers.
SetupItemAdaptor renewedCopy(const Item& original, const Velmora5::Session& scratch) {
    original->copyInto(scratch.root());
    // The scratch store was empty, so the copy is the first item of its type, at index 0.
    SetupItemAdaptor copy = SetupItemAdaptor(scratch.root()).getItem(original->getTid(), 0);
    if (!copy) throw quor::Exception(scratch.lastErrorString());
    UuidRemap remap;
    // Within one setup, the original stays beside its copy, and the two would otherwise share
    // their identifiers.
    refreshUuids(copy.storeItem(), remap);
    return copy;
}

std::vector<SetupItemAdaptor> gaugesOf(const SetupItemAdaptor& page) {
    std::vector<SetupItemAdaptor> gauges;
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) gauges.push_back(gauge);
    return gauges;
}

} // namespace

LibraryPageAssignment::LibraryPageAssignment(const ScreenPage& source, ScreenPage& target)
    : source(source),
      target(target),
      scaling(source.getSetup().getDisplayType(), target.getSetup().getDisplayType()) {}

void LibraryPageAssignment::assign() {
    // Neither a page assigned to itself nor a source that is no longer valid makes an undo step or
    // an error.
    if (&source == &target || !source.item()->isValid()) return;
    if (target.getSetup().getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("Can't import into a locked setup."));
    // A locked setup has only pictures of its pages.
    if (source.getSetup().getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("Can't import from a locked setup."));

    runAsStep(target.getSetup(), translate("Assign page from library"), [this] {
        replaceContents();
        // Within the same setup, the copied gauges can go on using the resources that are already
        // there.
        if (&source.getSetup() != &target.getSetup()) copyResources();
        if (!scaling) return;
        scaleGauges(gaugesOf(target.item().get()), scaling);
        target.gaugeModel().reload(); // otherwise, this happens only when the caller's step ends
    });
}

void LibraryPageAssignment::replaceContents() {
    // These values are about the page's place on the display, and not about its contents.
    std::vector<uint16_t> keptVids{VID_IDNUM, VID_UUID_STR, VID_PREDEFINED};
    // Such a target keeps its own value. Other targets take over the value of the source.
    if (!target.supportsEnable()) keptVids.push_back(VID_ENABLED);

    const Velmora5::Session scratch;
    SetupItemAdaptor copy = renewedCopy(source.item(), scratch);
    for (const uint16_t vid : keptVids) copy.deleteValue(vid);
    // Uses the number of the target, as the copy takes the target's place and not that of the
    // source.
    if (source.isDefaultPage() && !target.isSpecialPage()) relabelDefaultPage(copy, target.number());

    if (&source.getSetup() != &target.getSetup()) nameEventChannels(source.getSetup(), copy);
    const DisplayTypeInfo &from = source.getSetup().getDisplayType(),
                          &to = target.getSetup().getDisplayType();
    convertColourModes(copy, from, to);
    leaveOtherInputs(copy, from, to);

    SetupItem& page = *target.item();
    // The target is unchanged up to here, so an exception while the copy is prepared costs no
    // contents. The old gauges have to go before copyFrom(), or they would be mixed with the new
    // ones.
    page.deleteChildren();
    page.deleteValuesExcept(keptVids);
    page.copyFrom(copy);
}

void LibraryPageAssignment::copyResources() {
    std::vector<std::pair<Item, Item>> copies{{source.item(), target.item()}};
    // Pairs the gauges by index, which works because the target's gauges were just copied from the
    // source. A page with three gauges gives four pairs, with the page itself first.
    for (uint32_t index = 0; index < source.item()->itemCount(TID_GAUGE); ++index)
        copies.emplace_back(source.item()->itemAt(TID_GAUGE, index), target.item()->itemAt(TID_GAUGE, index));
    copyGaugeResources(target.getSetup(), copies, scaling);
    adoptEventKeys(*target.item(), source.getSetup());
}
