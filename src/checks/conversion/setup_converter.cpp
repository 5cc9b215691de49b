/*
 * Converts a setup by copying its store, working on the copies and writing the outcome to a
 * scratch file that is then opened as a normal setup. The constructor takes what it needs from the
 * original: the source copy, a new target setup, and a new setup of the source's type as a
 * yardstick for what the user changed. convert() moves the contents step by step through one
 * ConversionContext, reports the collected messages and writes the file. openResult() needs that
 * file, so it has to follow convert(), and the destructor deletes the file.
 */
#include "checks/conversion/setup_converter.h"

#include <map>
#include <set>

#include "can/receive/dudaz_z800.h"
#include "checks/conversion/colour_map_conversion.h"
#include "checks/conversion/common_screen_conversion.h"
#include "checks/conversion/event_conversion.h"
#include "checks/conversion/filter_conversion.h"
#include "checks/conversion/gauge_conversion.h"
#include "checks/conversion/input_conversion.h"
#include "checks/conversion/led_conversion.h"
#include "checks/conversion/output_conversion.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"
#include "gauges/gauge_features.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/store/ids.h"
#include "setup/store/velmora_error.h"

using quor::String;
using quor::translate;

namespace {

// Copies the whole item tree below the root into a session of its own, so later work on the copy
// doesn't touch the setup. A failed copy throws with the new session as the source of the error.
Velmora5::Session copyOfStore(const Setup& setup) {
    Velmora5::Session copy;
    if (!VM5_copyItem(setup.getSession().root(), copy.root())) throw VelmoraError(copy);
    return copy;
}

/// Returns a new name for a user's channel whose name is taken by a channel of the target's display.
String nameBesideOwn(const String& name, const Setup& source, const Setup& target) {
    // A candidate, which starts with "Speed." for a channel "Speed", is refused if the source
    // awaits a channel of this name, or if freeChannelName() would alter it in either setup. The
    // new name therefore fits both the source copy, where it is set, and the target.
    return makeUniqueName({.prefix = name + "."}, [&](const String& other) {
        return isNameAwaited(source, other) || freeChannelName(source, other) != other ||
               freeChannelName(target, other) != other;
    });
}

/// The new name of a channel of the user.
struct Renaming {
    String oldName;
    String newName;
};

// Only a clash with a predefined channel of the target counts, and only for output channels of the
// source that aren't predefined themselves.
std::vector<Renaming> renamingsFor(const Setup& source, const Setup& target) {
    std::vector<Renaming> renamings;
    const auto& own = target.part<UnifiedChannelModel>();
    for (const std::unique_ptr<UnifiedChannel>& channel : source.part<UnifiedChannelModel>().rows()) {
        if (!(channel->flags() & ChannelFlag::Output) || channel->flags() & ChannelFlag::Predefined) continue;
        const UnifiedChannel* const namesake = own.findByName(channel->name());
        if (!namesake || !(namesake->flags() & ChannelFlag::Predefined)) continue;
        renamings.push_back({channel->name(), nameBesideOwn(channel->name(), source, target)});
    }
    return renamings;
}

/// Removes the channels of OBDII and Dudaz Z800 from a copy if the target's display doesn't support them.
/// Returns reports about them.
std::vector<String> removeUnknownReceptions(Setup& copy, const DisplayTypeInfo& target) {
    std::vector<String> reports;
    const auto report = [&](const char* what, uint32_t port) {
        reports.push_back(translate("%0 can't be converted: %1")
                              .arg(translate(what))
                              .arg(copy.getDisplayType().canPortText(port)));
    };
    const SetupUndoScope scope(copy, String());
    // The copy still has the source's display type, so these are the source's ports. One port can
    // give two reports.
    for (uint32_t port = 0; port < copy.getDisplayType().nCAN; ++port) {
        if (!target.hasObdiiMode && getPortMode(copy, port) == CanPortMode::Obdii) {
            setPortMode(copy, port, CanPortMode::Receive);
            report("OBDII Mode", port);
        }
        const DudazZ800 unit(copy, port);
        if (!target.hasDudazCAN && unit.dataSetType() != DudazZ800::noDataSet) {
            unit.removeDataSet();
            report("Dudaz Z800", port);
        }
    }
    return reports;
}

SetupItemAdaptor contentsOfStore(const Velmora5::Session& store) {
    return Velmora5::getItemAt(store.root(), findInfoItemTid(store.root()), 0);
}

/// Copies the shared colour gradients, the CRC presets, the tags and the user's notes.
void convertSharedItems(const ConversionContext& context) {
    // Items are matched by name. A match in the target is overwritten, so a gradient or preset
    // that a new setup already has doesn't appear twice.
    const auto convert = [&](const SetupItemAdaptor& from, const SetupItemAdaptor& to, uint16_t tid) {
        for (const SetupItemAdaptor item : from.childRange(tid)) {
            const SetupItemAdaptor own = to.findChild(tid, item.getUtf8String(VID_NAME));
            if (own)
                context.copyOnto(item, own);
            else
                context.appendCopy(item, to);
        }
    };
    for (const uint16_t tid : {TID_COLOUR_GRADIENT, TID_CRC_PRESET})
        convert(context.source, context.target, tid);
    for (const uint16_t tid : {TID_TAG, TID_NOTES})
        convert(context.source.getParent(), context.target.getParent(), tid);
}

/// Removes settings of a port that users couldn't change for the target's display.
void dropUnknownPortSettings(const ConversionContext& context, uint32_t number, SetupItemAdaptor port) {
    const DisplayTypeInfo& to = context.targetType;
    // Each row has the name for the report, the values that make up the setting, and whether the
    // target offers it. XCP, for example, is dropped on a port for which hasCanPortName() is true,
    // even if the display has XCP.
    const struct {
        const char* name;
        std::vector<uint16_t> vids;
        bool isKnown;
    } settings[] = {
        {"XCP",
         {VID_CAN_XCP_DEVICE_TX_ID, VID_CAN_XCP_DEVICE_RX_ID},
         to.hasXcp && !to.hasCanPortName(number)},
        {"Address Mask", {VID_ADDRESS_MASK_16, VID_ADDRESS_MASK_32}, to.hasCANAddressMask},
        {"Status Tx ID", {VID_CAN_STATUS_TX_ID}, to.hasCanStatusTxId},
        {"Monitor Any CAN Message", {VID_MONITOR_ANY_CAN}, to.monitorAnyCanMessage.canBeAvailable()},
        {"Monitor All Defined CAN Messages",
         {VID_MONITOR_ALL_USED_CAN},
         to.monitorUsedCanChannels.canBeAvailable()},
        {"No CAN Rx Timeout", {VID_TIMEOUT_MS_32}, to.configurableNoCanTimeout.canBeAvailable()}};
    const SetupItemAdaptor usual = context.usual.getItem(TID_CONNECTION, number);
    quor::StringList lost;
    for (const auto& [name, vids, isKnown] : settings) {
        if (isKnown) continue;
        // A loss is reported only if a value differs from that of a new setup. A port that a new
        // setup lacks has nothing to compare with, so there any stored value counts.
        if (std::ranges::any_of(vids, [&](uint16_t vid) {
                return usual ? port.getBytes(vid) != usual.getBytes(vid) : port.hasValue(vid);
            }))
            lost.push_back(translate(name));
        // Deleted even if nothing was reported, since the port is copied onto the target's port
        // afterwards.
        for (const uint16_t vid : vids) port.deleteValue(vid);
    }
    if (!lost.empty())
        context.reportLostWork(translate("%0 can't be converted: %1")
                                   .arg(listOfNames(lost))
                                   .arg(context.sourceType.canPortText(number)));
}

void convertCanPorts(const ConversionContext& context) {
    for (uint32_t index = 0; const SetupItemAdaptor port : context.source.childRange(TID_CONNECTION)) {
        const SetupItemAdaptor usual = context.usual.getItem(TID_CONNECTION, index);
        // A file may have more ports than its display.
        const bool isUsed = !userFramesOnPort(context, index).empty() || !usual ||
                            VM5_getTreeHash(port.storeItem()) != VM5_getTreeHash(usual.storeItem());
        // Has to follow the hash comparison above: deleting values changes the tree hash, and an
        // untouched port could look used.
        dropUnknownPortSettings(context, index, port);
        // The increment happens after the lookup. For the third port, index 2 finds the target's
        // port, and the warning then shows 3, so the text counts from 1.
        if (const SetupItemAdaptor own = context.target.getItem(TID_CONNECTION, index++))
            context.copyOnto(port, own);
        else if (isUsed)
            context.reportWarning(translate("Target display type does not have CAN channel '%0'").arg(index));
    }
}

/// Copies the font files. Displays without vector fonts don't need them.
void convertFontPage(const ConversionContext& context, const SetupItemAdaptor& page) {
    SetupItemAdaptor own = findPageOfNumber(context.target, PAGE_FONTS);
    // Decided before a page is appended below, because own is set in any case after that.
    const bool takesFonts = own || context.targetType.may_support_vector_fonts;
    if (!own) {
        own = context.append(context.target, TID_SCREEN_PAGES);
        own.insertValueT<uint16_t>(VID_IDNUM, PAGE_FONTS);
    }
    if (takesFonts) context.copyOnto(page, own);
}

/// True if the user has changed the page.
bool isEdited(const SetupItemAdaptor& usualContents, const SetupItemAdaptor& page) {
    const auto number = page.getValueOr<uint16_t>(VID_IDNUM, 0);
    const SetupItemAdaptor first = page.getItem(TID_GAUGE, 0);
    // A page with nothing but its number counts as empty, for example page 7 with the single text
    // gauge "7.".
    const bool isLabel = page.itemCount(TID_GAUGE) == 1 && first.getInteger(VID_GAUGE) == GAUGE_TEXT &&
                         first.getString(VID_VARSTR) == quor::formatInteger(number) + ".";
    const SetupItemAdaptor usual = findPageOfNumber(usualContents, number);
    // Compares only the gauges, so other changes of the page don't count. A page without gauges is
    // never edited, and one that a new setup lacks is edited as soon as it has gauges other than
    // the label.
    return first && !isLabel &&
           (!usual || VM5_getTreeHashForTid(page.storeItem(), TID_GAUGE) !=
                          VM5_getTreeHashForTid(usual.storeItem(), TID_GAUGE));
}

// Chooses a conversion by page number. The font page comes first, as it is handled even if the
// target has no such page. Other pages without a counterpart are left out, with a warning if the
// user edited them. Losses of gauges are gathered over all pages and reported at the end.
void convertScreens(const ConversionContext& context, const ColourMapConversion& colourMaps,
                    const std::map<uint16_t, String>& names) {
    GaugeLosses losses(context.sourceType, context.targetType);
    quor::StringList unreadable;
    for (const SetupItemAdaptor page : context.source.childRange(TID_SCREEN_PAGES)) {
        const auto number = page.getValueOr<uint16_t>(VID_IDNUM, 0);
        const SetupItemAdaptor own = findPageOfNumber(context.target, number);
        if (number == PAGE_FONTS)
            convertFontPage(context, page);
        else if (own && number == PAGE_ALL_SCREENS)
            convertCommonScreen(context, page, own);
        else if (own) {
            const bool isReadable = convertScreenGauges(context, colourMaps, page, own, losses);
            convertColourModes(own, context.sourceType, context.targetType);
            // Unreadable texts on unedited pages are passed over. The constructor has entered the
            // number of each source page in the names, on which at() relies.
            if (!isReadable && isEdited(context.usual, page)) unreadable.push_back(names.at(number));
        } else if (isEdited(context.usual, page))
            context.reportWarning(
                translate("Target display type does not have screen '%0'").arg(names.at(number)));
    }
    if (!unreadable.empty())
        context.reportLostWork(translate("Texts have become too small to be read on these screens: %0")
                                   .arg(listOfNames(unreadable)));
    losses.addGraphics(context.source.getParent());
    losses.addGraphics(context.source);
    for (const String& text : losses.texts()) context.reportLostWork(text);
}

} // namespace

// Takes all copies here, so convert() doesn't read the original. Members are initialised in the
// order of their declaration, and scaling reads both display types, so these have to stay declared
// before it.
SetupConverter::SetupConverter(const Setup& original, uint16_t targetId, bool resizes, Report report)
    : sourceType(original.getDisplayType()),
      targetType(displayTypeInfo(targetId)),
      scaling(resizes ? PageScaling(sourceType, targetType) : PageScaling()),
      report(std::move(report)),
      sourcePath(original.getFilePath()) {
    requireConvertible(original);
    if (const quor::RCPtr<SetupItem> manager = original.getEventManagerItem())
        isOneBased = isPageSelectOneBased(manager);
    // The copy is already the result, apart from page numbering. source and usual stay empty, so
    // convert() has to skip convertContents() in this case.
    if (isForSameDisplay()) {
        target = copyOfStore(original);
        return;
    }
    // Other new setups have labels, which would stay under the converted gauges.
    const std::shared_ptr<Setup> created = Setup::createNew(targetId, Setup::OpenMode::NewFromDialog);
    target = copyOfStore(*created);
    source = copyWithoutConflicts(original, *created);
    for (const SetupItemAdaptor page : contentsOfStore(source).childRange(TID_SCREEN_PAGES)) {
        const auto number = page.getValueOr<uint16_t>(VID_IDNUM, 0);
        const String name = pageTypeName(original, number);
        pageNames[number] = name.empty() ? quor::formatInteger(number) : name;
    }
    // Pages and ports are compared with this new setup, to tell the user's work from defaults.
    usual = copyOfStore(*Setup::createNew(sourceType.id));
}

Velmora5::Session SetupConverter::copyWithoutConflicts(const Setup& original, const Setup& created) {
    const std::vector<Renaming> renamings = renamingsFor(original, created);
    const bool hasReceptions = sourceType.hasObdiiMode || sourceType.hasDudazCAN;
    // Cloned only if something may have to be edited, so the original is never changed. The two
    // conditions match the two uses below, which dereference the clone without a check.
    const std::shared_ptr<Setup> edited = renamings.empty() && !hasReceptions ? nullptr : original.clone();
    if (hasReceptions) lossReports = removeUnknownReceptions(*edited, targetType);
    for (const auto& [oldName, newName] : renamings) {
        edited->part<UnifiedChannelModel>().findByName(oldName)->rename(newName);
        renamingReports.push_back(
            translate("Channel '%0' renamed to '%1' to avoid conflict with predefined channel.")
                .arg(oldName)
                .arg(newName));
    }
    return copyOfStore(edited ? *edited : original);
}

SetupConverter::~SetupConverter() {
    if (!scratchPath.empty()) quor::deleteFile(scratchPath);
}

void SetupConverter::requireConvertible(const Setup& setup) {
    if (setup.getSetupKind() != Setup::Kind::Display)
        throw quor::Exception(translate("\"%0\" is not an editable display setup.").arg(setup.getFileName()));
}

// Reports losses first, then warnings, then notes. For the same display only the page numbering is
// looked at, and the target copy is written as it is.
void SetupConverter::convert(const quor::WorkProgress& progress) {
    ConversionMessages messages;
    if (!isForSameDisplay()) convertContents(progress, messages);
    // This warning applies to every page, so it is the first one.
    if (const String warning = pageNumberingWarning(); !warning.empty())
        messages.lostWork.insert(messages.lostWork.begin(), warning);
    std::set<String> told; // gauges with the same name cause the same text
    // The set of told texts spans all three lists, so a text that is both a loss and a warning is
    // reported once, as a loss.
    const auto tell = [&](quor::logging::Level level, const std::vector<String>& texts) {
        for (const String& text : texts)
            if (report && told.insert(text).second) report(level, text);
    };
    tell(quor::logging::Level::Warning, messages.lostWork);
    tell(quor::logging::Level::Warning, messages.warnings);
    tell(quor::logging::Level::Info, messages.notes);
    progress.throwIfCancelled();
    // Set before the file is written, so the destructor also deletes a file whose writing failed
    // halfway.
    scratchPath = quor::temporaryFileName("conv") + "." + setupExtension(targetType.id);
    writeSetupFile(target, scratchPath);
}

void SetupConverter::convertContents(const quor::WorkProgress& progress, ConversionMessages& messages) {
    const SetupItemAdaptor contents = contentsOfStore(source), usualContents = contentsOfStore(usual);
    const ConversionContext context{sourceType, targetType, contents, usualContents, contentsOfStore(target),
                                    scaling,    progress,   messages};
    bypassUnknownFilters(context);
    for (const String& text : lossReports) context.reportLostWork(text);
    for (const String& text : renamingReports) context.reportInfo(text);
    ColourMapConversion colourMaps(context);
    convertBitmaps(context);
    convertSharedItems(context);
    convertOwnInputs(context);
    prepareLedChannels(context);
    convertInputGroups(context);
    convertOutputs(context, colourMaps);
    convertEventManager(context);
    convertCanPorts(context);
    convertScreens(context, colourMaps, pageNames);
    convertLeds(context);
    convertEvents(context);
    removeUnreadStages(context);
    if (const SetupItemAdaptor units = context.source.getItem(TID_UNIT_PREFERENCES, 0))
        context.copyOnto(units, context.target.getItem(TID_UNIT_PREFERENCES, 0));
    if (const SetupItemAdaptor model = context.source.getItem(TID_FIRMWARE, 0))
        context.reportLostWork(
            translate("The JWX Model can't be converted: %0").arg(model.getString(VID_NAME)));
}

// Each call opens the scratch file anew, so it works only after convert() has finished and while
// the converter exists. The page numbering is set here because that step needs an open Setup with
// its event manager.
std::shared_ptr<Setup> SetupConverter::openResult() const {
    const std::shared_ptr<Setup> result = Setup::openShared(scratchPath);
    {
        const SetupUndoScope scope(*result, SetupUndoScope::Mode::Amend);
        convertPageNumbering(*result);
        useNumbers(result->getRoot()); // a lost text may come back as a number
    }
    // Detaches the setup from the scratch file, which the destructor deletes.
    result->clearFilePath();
    return result;
}

// Reads isOneBased without a check, so callers have to make sure that the source had an event
// manager. A target with selectable numbering keeps the source's choice; others use their native
// one.
bool SetupConverter::isResultOneBased() const {
    return targetType.hasSelectablePageNumbering ? *isOneBased : isNativelyOneBased(targetType);
}

// Looks for the page-select reference in the target, so it has to run after convertContents().
String SetupConverter::pageNumberingWarning() const {
    const SetupItemAdaptor manager = contentsOfStore(target).findChild(TID_OUTPUT, "EVENT MGR");
    if (!isOneBased || !manager.getReference(pageSelectReference(targetType))) return {};
    // Comes before the comparison, as numbers that depend on the firmware can't be compared. If
    // both displays are uncertain, the text names the source.
    if (isPageNumberingUncertain(sourceType) || isPageNumberingUncertain(targetType))
        return translate(
                   "Display '%0' uses different page numbering in different firmware variants. Check "
                   "whether its installed firmware expects 0 or 1 for page 1, then verify the "
                   "converted setup's page-select channel values and numbering option.")
            .arg(isPageNumberingUncertain(sourceType) ? sourceType.name : targetType.name);
    // For example, a source that counts from 0 and a target with fixed numbering from 1 give false
    // and true, so the text says that 1 selects page 1. With selectable numbering both sides are
    // equal.
    if (isResultOneBased() == *isOneBased) return {};
    return translate(
               "Page selection uses different numbering on the target display: %0. Adjust the "
               "page-select channel values if needed.")
        .arg(isNativelyOneBased(targetType) ? translate("1 selects page 1") : translate("0 selects page 1"));
}

void SetupConverter::convertPageNumbering(Setup& result) const {
    const quor::RCPtr<SetupItem> manager = result.getEventManagerItem();
    const quor::RCPtr<SetupItem> channel = pageSelectChannel(manager);
    if (isOneBased && channel) setPageSelectChannel(manager, channel, isResultOneBased());
}

String SetupConverter::proposedPath() const {
    return proposedPath(sourcePath, targetType.id);
}

String SetupConverter::proposedPath(const String& sourcePath, uint16_t targetType) {
    if (sourcePath.empty()) return {};
    const String stem = quor::fileStemAll(sourcePath) + translate(" Converted");
    // For "Race" the first choice is "Race Converted", then numbered names such as "Race Converted
    // (2)". A name is taken only if it exists with the target's extension, so files with other
    // extensions don't count.
    const auto pathOf = [&](const String& name) {
        return quor::appendPath(quor::parentPath(sourcePath), name + "." + setupExtension(targetType));
    };
    // The number comes before both extensions, as these tell the type of display.
    return pathOf(makeUniqueName({.prefix = stem + " (", .suffix = ")", .baseName = stem},
                                 [&](const String& name) { return quor::pathExists(pathOf(name)); }));
}
