#include "checks/conversion/setup_converter.h"

#include "checks/conversion/colour_map_conversion.h"
#include "checks/conversion/gauge_conversion.h"
#include "checks/conversion/lost_work.h"
#include "checks/conversion/output_conversion.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/unique_name.h"
#include "setup/predefined/default_screens.h"
#include "setup/store/ids.h"
#include "setup/store/velmora_error.h"

using quor::String;
using quor::translate;

namespace {

Velmora5::Session copyOfStore(const Setup& setup) {
    Velmora5::Session copy;
    if (!VM5_copyItem(setup.getSession().root(), copy.root())) throw VelmoraError(copy);
    return copy;
}

/// What a user's channel shall be called on a display that has one of its own by that name.
struct Renaming {
    String oldName;
    String newName;
};

std::vector<Renaming> renamingsFor(const Setup& source, const Setup& target) {
    std::vector<Renaming> renamings;
    const auto& own = target.part<UnifiedChannelModel>();
    for (const std::unique_ptr<UnifiedChannel>& channel : source.part<UnifiedChannelModel>().rows()) {
        const bool isOfUser = channel->flags() & ChannelFlag::Output &&
                              !(channel->flags() & ChannelFlag::Predefined) &&
                              !source.getDisplayType().isPredefinedName(channel->name().toUtf8());
        if (!isOfUser) continue;
        const UnifiedChannel* const namesake = own.findByName(channel->name());
        if (!namesake || !(namesake->flags() & ChannelFlag::Predefined)) continue;
        const auto isTaken = [&](const String& name) {
            return freeChannelName(source, name) != name || freeChannelName(target, name) != name;
        };
        renamings.push_back({channel->name(), makeUniqueName({.prefix = channel->name() + "."}, isTaken)});
    }
    return renamings;
}

SetupItemAdaptor contentsOfStore(const Velmora5::Session& store) {
    return Velmora5::getItemAt(store.root(), findInfoItemTid(store.root()), 0);
}

void convertCanPorts(const ConversionContext& context) {
    for (uint32_t index = 0; const SetupItemAdaptor port : context.source.childRange(TID_CONNECTION)) {
        if (const SetupItemAdaptor own = context.target.getItem(TID_CONNECTION, index++))
            context.copyOnto(port, own);
        else
            context.reportWarning(translate("Target display type does not have CAN channel '%0'").arg(index));
    }
}

// ---- The page that is never shown

void convertLedGauge(const ConversionContext& context, const SetupItemAdaptor& gauge,
                     const SetupItemAdaptor& page) {
    const LedLayout& from = *context.sourceType.leds;
    const LedLayout& to = *context.targetType.leds;
    SetupItemAdaptor own = findGaugeOfType(page, to.ledGaugeType);
    if (!own) return;
    const String name = own.getString(VID_NAME); // by which opening the setup finds it again
    context.copyValues(gauge, own);
    own.changeString(VID_NAME, name);
    own.insertValueT<uint16_t>(VID_GAUGE, to.ledGaugeType);
    own.insertValueT<uint8_t>(VID_ENABLED, 1);

    const auto drive = [&](int sourceNumber, int number) {
        const SetupItemAdaptor channel = gauge.getReference(uint16_t(sourceNumber));
        const SetupItemAdaptor copy =
            channel ? context.target.findChild(TID_OUTPUT, channel.getUtf8String(VID_NAME)) : channel;
        if (copy) own.createReference(uint16_t(number), VID_NAME, copy);
    };
    for (const DisplayLED& led : to.items) {
        if (led.role != DisplayLED::Role::Single) continue;
        constexpr int firstDoubled = 15; // from there on the target has two for each of the source
        const int origin =
            led.index < firstDoubled ? led.index : firstDoubled + (led.index - firstDoubled) / 2;
        if (gauge.getGroupItem(origin) && own.getGroupItem(led.index))
            context.copyOnto(gauge.getGroupItem(origin), own.getGroupItem(led.index));
        drive(origin + RID_INPUT, led.index + RID_INPUT);
        drive(origin + from.flashReferenceBase, led.index + to.flashReferenceBase);
    }
    if (SetupItemAdaptor rules = findGaugeOfType(page, to.ruleGaugeType))
        rules.insertValueT<uint8_t>(VID_ENABLED, 0);
}

void convertMonitorGauge(const ConversionContext& context, const SetupItemAdaptor& gauge,
                         const SetupItemAdaptor& page) {
    const SetupItemAdaptor namesake = page.findGauge(gauge.getUtf8String(VID_NAME));
    SetupItemAdaptor copy = context.appendCopy(gauge, page);
    const SetupItemAdaptor channel = copy.getReference(RID_CHANNEL);
    if (!channel || namesake.getReference(RID_CHANNEL) == channel) copy.remove();
}

void convertCommonScreen(const ConversionContext& context, const SetupItemAdaptor& page,
                         const SetupItemAdaptor& targetPage) {
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
        const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
        if (type == GAUGE_HIDDEN) {
            convertMonitorGauge(context, gauge, targetPage);
        } else if (gauge.getUtf8String(VID_NAME) == "LOGGER") { // older setups give it another type
            if (const SetupItemAdaptor logger = targetPage.findGauge("LOGGER"))
                context.copyOnto(gauge, logger);
        } else if (type == GAUGE_LED && isLedConversion(context)) {
            convertLedGauge(context, gauge, targetPage);
        } else if (type == GAUGE_SENSOR_SUPPLY && context.targetType.sensorSupplyControl.canBeAvailable()) {
            context.appendCopy(gauge, targetPage);
        }
    }
}

/// A display without vector fonts has no use for their files.
void convertFontPage(const ConversionContext& context, const SetupItemAdaptor& page) {
    SetupItemAdaptor own = findPageOfNumber(context.target, PAGE_FONTS);
    const bool takesFonts = own || context.targetType.may_support_vector_fonts;
    if (!own) {
        own = context.append(context.target, TID_SCREEN_PAGES);
        own.insertValueT<uint16_t>(VID_IDNUM, PAGE_FONTS);
    }
    if (takesFonts) context.copyOnto(page, own);
}

void convertScreens(const ConversionContext& context, const ColourMapConversion& colourMaps) {
    for (const SetupItemAdaptor page : context.source.childRange(TID_SCREEN_PAGES)) {
        const auto number = page.getValueOr<uint16_t>(VID_IDNUM, 0);
        const SetupItemAdaptor own = findPageOfNumber(context.target, number);
        if (number == PAGE_FONTS)
            convertFontPage(context, page);
        else if (!own)
            context.reportWarning(translate("Target display type does not have screen '%0'").arg(number));
        else if (number == PAGE_ALL_SCREENS)
            convertCommonScreen(context, page, own);
        else
            convertScreenGauges(context, colourMaps, page, own);
    }
}

} // namespace

SetupConverter::SetupConverter(const Setup& original, uint16_t targetId, bool resizes, Report report)
    : sourceType(original.getDisplayType()),
      targetType(displayTypeInfo(targetId)),
      resizes(resizes),
      report(std::move(report)),
      sourcePath(original.getFilePath()) {
    requireConvertible(original);
    if (const quor::RCPtr<SetupItem> manager = original.getEventManagerItem())
        isOneBased = isPageSelectOneBased(manager);
    // This kind of new setup has no labels, which would stay beneath the converted gauges.
    const std::shared_ptr<Setup> created = Setup::createNew(targetId, Setup::OpenMode::NewFromDialog);
    target = copyOfStore(*created);
    source = copyWithoutConflicts(original, *created);
}

Velmora5::Session SetupConverter::copyWithoutConflicts(const Setup& original, const Setup& created) {
    const std::vector<Renaming> renamings = renamingsFor(original, created);
    if (renamings.empty()) return copyOfStore(original);
    const std::shared_ptr<Setup> renamed = original.clone();
    for (const auto& [oldName, newName] : renamings) {
        renamed->part<UnifiedChannelModel>().findByName(oldName)->rename(newName);
        renamingReports.push_back(
            translate("Channel '%0' renamed to '%1' to avoid conflict with predefined channel.")
                .arg(oldName)
                .arg(newName));
    }
    return copyOfStore(*renamed);
}

SetupConverter::~SetupConverter() {
    if (!scratchPath.empty()) quor::deleteFile(scratchPath);
}

void SetupConverter::requireConvertible(const Setup& setup) {
    if (setup.getSetupKind() != Setup::Kind::Display)
        throw quor::Exception(translate("\"%0\" is not an editable display setup.").arg(setup.getFileName()));
}

void SetupConverter::convert(const quor::WorkProgress& progress) {
    std::vector<String> notes; // stand behind what is lost
    const Report warnFirst = [&](quor::logging::Level level, const String& text) {
        if (level == quor::logging::Level::Info)
            notes.push_back(text);
        else if (report)
            report(level, text);
    };
    const ConversionContext context{
        sourceType, targetType, contentsOfStore(source), contentsOfStore(target), resizes,
        progress,   warnFirst};
    reportLostWork(context);
    labelChannelLimits(context.source, context.source);
    for (const String& text : renamingReports) context.reportInfo(text);
    ColourMapConversion colourMaps(context);
    convertBitmaps(context);
    convertInputGroups(context);
    convertOutputs(context, colourMaps);
    convertEventManager(context);
    convertCanPorts(context);
    convertScreens(context, colourMaps);
    if (const SetupItemAdaptor units = context.source.getItem(TID_UNIT_PREFERENCES, 0))
        context.copyOnto(units, context.target.getItem(TID_UNIT_PREFERENCES, 0));
    progress.throwIfCancelled();
    scratchPath = quor::temporaryFileName("conv") + "." + setupExtension(targetType.id);
    writeSetupFile(target, scratchPath);
    for (const String& text : notes)
        if (report) report(quor::logging::Level::Info, text);
}

std::shared_ptr<Setup> SetupConverter::openResult() const {
    const std::shared_ptr<Setup> result = Setup::openShared(scratchPath);
    convertPageNumbering(*result);
    result->clearFilePath();
    return result;
}

void SetupConverter::convertPageNumbering(Setup& result) const {
    const quor::RCPtr<SetupItem> manager = result.getEventManagerItem();
    const quor::RCPtr<SetupItem> channel = pageSelectChannel(manager);
    if (!isOneBased || !channel) return;
    const bool native = isNativelyOneBased(targetType);
    const bool chosen = targetType.hasSelectablePageNumbering ? *isOneBased : native;
    String warning;
    if (isPageNumberingUncertain(sourceType) || isPageNumberingUncertain(targetType))
        warning = translate(
                      "Display '%0' uses different page numbering in different firmware variants. Check "
                      "whether its installed firmware expects 0 or 1 for page 1, then verify the "
                      "converted setup's page-select channel values and numbering option.")
                      .arg(isPageNumberingUncertain(sourceType) ? sourceType.name : targetType.name);
    else if (chosen != *isOneBased)
        warning = translate(
                      "Page selection uses different numbering on the target display: %0. Adjust the "
                      "page-select channel values if needed.")
                      .arg(native ? translate("1 selects page 1") : translate("0 selects page 1"));
    if (report && !warning.empty()) report(quor::logging::Level::Warning, warning);
    setPageSelectChannel(manager, channel, chosen);
}

String SetupConverter::proposedPath() const {
    if (sourcePath.empty()) return {};
    const String stem = quor::fileStemAll(sourcePath) + translate(" Converted");
    const auto pathOf = [&](const String& name) {
        return quor::appendPath(quor::parentPath(sourcePath), name + "." + setupExtension(targetType.id));
    };
    // The number stands before both extensions, which together tell the type of display.
    return pathOf(makeUniqueName({.prefix = stem + " (", .suffix = ")", .baseName = stem},
                                 [&](const String& name) { return quor::pathExists(pathOf(name)); }));
}
