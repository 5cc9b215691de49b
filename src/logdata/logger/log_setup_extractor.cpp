/*
 * Reduces a copy of a setup to the items that a log needs. The constructor does all the work: it
 * copies the contents into its own session, strips the display, and for CanLogging::Messages lets
 * outputs share one source per frame. Merging comes last, so it only has to deal with the outputs
 * that are left after stripping. The result can then be read through session or written by save.
 */
#include "logdata/logger/log_setup_extractor.h"

#include <array>
#include <functional>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/channel_items.h"
#include "setup/store/ids.h"

namespace {

template <class Test>
void eraseChildrenIf(const SetupItemAdaptor& parent, uint16_t tid, Test isUnwanted) {
    // Children are erased through the iterator, so that it can go on to the next one.
    Velmora5::ItemIterator children(parent.storeItem(), tid);
    for (Velmora5::ItemHandle child = children.next(); child; child = children.next())
        if (isUnwanted(SetupItemAdaptor(child))) children.eraseCurrent();
}

// Decides by the type of the output's sensor. extract uses this twice: for the outputs to relink
// past their filters and, negated, for those to erase.
bool isScaledFromOneInput(const SetupItemAdaptor& output) {
    const uint16_t tid = output.getReference(RID_SENSOR).getTid();
    return tid == TID_SCALAR || tid == TID_FUNCTION || tid == TID_BIT_STRING || tid == TID_BITMASK;
}

/// Makes an output read the input of its filters, since logs contain values before they are filtered.
void readPastFilters(SetupItemAdaptor output, const SetupItemAdaptor& display) {
    // If an output reads filter B, B reads filter A, and A reads a source, the output reads the
    // source afterwards.
    const SetupItemAdaptor first = output.getReference(RID_INPUT);
    SetupItemAdaptor input = first;
    // The count ends the loop if inputs lead in circles.
    for (int left = display.itemCount(TID_OUTPUT); left > 0 && input; --left) {
        // Only outputs marked with VID_AUTO count as stages. The walk ends at the first input that
        // is something else, or a stage of another kind than a filter.
        const bool isStage = input.getTid() == TID_OUTPUT && input.getBool(VID_AUTO, false);
        if (!isStage || input.getValueTP<ModifierKind>(VID_NJ_MOD_TYPE) != ModifierKind::Filter) break;
        input = input.getReference(RID_INPUT);
    }
    // The reference is written only if the walk has passed a filter. If the chain ends without an
    // input, the output keeps its old one.
    if (input && !(input == first)) output.createReference(RID_INPUT, VID_NAME, input);
}

/// True for a CAN signal that isn't logged, or that is logged with the message of another source.
bool isSignalWithoutRecord(const SetupItemAdaptor& source) {
    return (source.hasValue(VID_CAN_DBC_START_BIT) || source.hasValue(VID_PROTECTED_CAN_DBC_START_BIT)) &&
           !source.hasValue(VID_BYTE_MASK);
}

} // namespace

LogSetupExtractor::LogSetupExtractor(Velmora5::ItemHandle setupRoot, CanLogging canLogging) {
    if (VM5_copyContents(setupRoot, logSetup.root()) != VM5_ERROR_NONE)
        throw quor::Exception(logSetup.lastErrorString());
    // The display can be looked up only now, because the session was empty before the copy.
    display = root.getItem(EQUIP_JW24, 0);
    if (display) extract();
    if (canLogging == CanLogging::Messages) mergeCanMessages();
}

void LogSetupExtractor::save(const quor::String& path) const {
    if (logSetup.saveFile(path) != VM5_ERROR_NONE)
        throw quor::Exception(quor::translate("Failed to save log setup to \"%0\".").arg(path));
}

void LogSetupExtractor::extract() {
    // In older setups, a bus contains its channels.
    for (const SetupItemAdaptor& bus : root.childRange(EQUIP_EXTERNAL)) {
        // Buses without outputs have nothing to move. The others get their scalars and outputs
        // copied to the display, where the steps below look for them.
        if (bus.itemCount(TID_OUTPUT) == 0) continue;
        for (const uint16_t tid : {TID_SCALAR, TID_OUTPUT})
            for (const SetupItemAdaptor& item : bus.childRange(tid))
                VM5_copyItem(item.storeItem(), display.storeItem());
    }
    // Of the screen pages, only the one numbered PAGE_ALL_SCREENS is kept.
    eraseChildrenIf(display, TID_SCREEN_PAGES, [](const SetupItemAdaptor& screen) {
        return screen.getValueTP<uint16_t>(VID_IDNUM) != PAGE_ALL_SCREENS;
    });
    // This has to precede the erasing below, which may remove filter stages. Once a stage is gone,
    // the chain can't be followed to its input.
    for (const SetupItemAdaptor& output : display.childRange(TID_OUTPUT))
        if (isScaledFromOneInput(output)) readPastFilters(output, display);
    eraseChildrenIf(display, TID_OUTPUT, std::not_fn(isScaledFromOneInput));
    for (const uint16_t tid : {TID_BITMAP, TID_FONT_TABLE, TID_CODEPAGE_DEF, TID_BITMAP_SEL, TID_ALARM,
                               TID_ERROR_STRING, TID_ON_CHANGE})
        VM5_deleteItems(display.storeItem(), tid);
}

void LogSetupExtractor::mergeCanMessages() {
    // Each bus has its own groups, so equal identifiers on two buses aren't mixed.
    std::array<CanMessageGroups, loggedCanBusCount> groups;
    const auto bus = [this](size_t index) { return root.getItem(EQUIP_EXTERNAL, uint32_t(index)); };
    // All sources are merged before an output is relinked, as relink finds only groups that exist.
    for (size_t index = 0; index < groups.size(); ++index)
        for (const SetupItemAdaptor& source : bus(index).childRange(TID_SOURCE))
            if (auto message = readLoggedCanMessage(source); message && fitsIntoRecord(*message))
                groups[index].merge(std::move(*message));

    // Outputs without a source are removed after the loop. Otherwise, later outputs that read them would lose
    // their source, and be removed as well.
    std::vector<SetupItemAdaptor> withoutSource;
    for (const SetupItemAdaptor& output : display.childRange(TID_OUTPUT)) {
        const SetupItemAdaptor source = output.getReference(RID_INPUT);
        if (!source) withoutSource.push_back(output);
        // The parent of a source tells its bus. Sources elsewhere match none and keep their
        // outputs, as do sources that relink turns down.
        for (size_t index = 0; source && index < groups.size(); ++index)
            if (source.getParent() == bus(index)) groups[index].relink(output, source);
    }
    for (SetupItemAdaptor& output : withoutSource) output.remove();

    // The sources must last until here, because relink reads the position of a signal from the
    // source that its output used before.
    for (size_t index = 0; index < groups.size(); ++index)
        eraseChildrenIf(bus(index), TID_SOURCE, isSignalWithoutRecord);
}
