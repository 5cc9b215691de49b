/*
 * Finds out which features of a setup depend on the firmware, and words warnings for those that a
 * given firmware lacks. FeatureSearch walks once through the ports, channels, pages and
 * references, and pairs each feature's translated name with the display's gate for it. Everything
 * it finds passes through add(), which drops features without restrictions and repeated names. The
 * resulting list isn't tied to one firmware, so firmwareWarnings can test it against whichever
 * version the target has.
 */
#include "exchange/export/firmware_check.h"

#include <set>

#include "exchange/export/stored_references.h"
#include "framework/base/translate.h"
#include "gauges/gauge_features.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/firmware_version.h"
#include "setup/displaytypes/readable_versions.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::String;
using quor::translate;

namespace {

// The shape option counts only when it is switched on, the font option as soon as a value is
// stored.
bool hasAntiAliasingOption(const SetupItemAdaptor& item) {
    return item.getBool(VID_ENABLE_AA_SHAPE, false) || item.hasValue(VID_ENABLE_AA_FONT);
}

class FeatureSearch {
  public:
    // Keeps a reference to the display, which must outlive the search.
    explicit FeatureSearch(const DisplayTypeInfo& display) : display(display) {}

    void searchSetup(const SetupItemAdaptor& contents) {
        note(contents.hasValue(VID_SERIAL_NUMBER_RESTRICTION), display.hasRestrictSetupToSerialNumber,
             "Lock to Serial Number");
        int port = 0;
        for (const SetupItemAdaptor& connection : contents.childRange(TID_CONNECTION))
            searchPort(connection, quor::formatInteger(++port));
        for (const SetupItemAdaptor& channel : contents.childRange(TID_OUTPUT)) searchChannel(channel);
        for (const SetupItemAdaptor& page : contents.childRange(TID_SCREEN_PAGES)) searchPage(page);
        searchMeasuredValues(contents);
    }

    std::vector<UsedFeature> found;

  private:
    // The subject fills the %0 of the translated name. Names with a subject stay apart for each
    // port, channel or page, while names without one are listed once for the whole setup.
    void note(bool isUsed, const FirmwareGate& gate, const char* name, const String& subject = {}) {
        if (isUsed) add(gate, subject.empty() ? String(translate(name)) : translate(name).arg(subject));
    }

    void add(const FirmwareGate& gate, const String& name) {
        // A gate that is open without a firmware version and requires none can't lead to a
        // warning. For the others the name is the key, so a second feature of the same name is
        // dropped together with its gate.
        const bool isEverywhere = gate.isAvailable({}) && gate.requiredVersions().empty();
        if (!isEverywhere && names.insert(name).second) found.push_back({name, gate});
    }

    void searchPort(const SetupItemAdaptor& port, const String& number) {
        note(port.getBool(VID_MONITOR_ALL_USED_CAN, false), display.monitorUsedCanChannels,
             "CAN%0: Monitor Used CAN Channels", number);
        note(port.getBool(VID_MONITOR_ANY_CAN, false), display.monitorAnyCanMessage,
             "CAN%0: Monitor Any CAN Messages", number);
        note(port.hasValue(VID_TIMEOUT_MS_32), display.configurableNoCanTimeout,
             "CAN%0: Configurable No CAN RX Timeout", number);
    }

    // The type of the channel's sensor decides which options matter. A channel without a listed
    // sensor type adds nothing.
    void searchChannel(const SetupItemAdaptor& channel) {
        const String name = channel.getString(VID_NAME);
        switch (channel.getReference(RID_SENSOR).getTid()) {
            case TID_CAN_OUTPUT_SSR:
                return add(display.canTransmitByteAligned,
                           translate("CAN Transmit %0: %1").arg(name).arg(translate("Byte Aligned")));
            case TID_CAN_TRANSMIT:
                return add(display.canTransmitDbc, translate("CAN Transmit %0: %1").arg(name).arg("DBC"));
            case TID_LAP_TIME_SSR:
                // The timeout is left out if no firmware of this display could offer it.
                return note(channel.hasValue(VID_BEACON_TIMEOUT) && display.beaconTimeout.canBeAvailable(),
                            display.beaconTimeout, "Lap Timing: Beacon Timeout");
            case TID_EVENT_MGR:
                return note(bool(channel.getReference(RID_PERFORMANCE_HUD)), display.performanceHud,
                            "Performance HUD Input");
            case TID_ALARM:
                // The timeout belongs to the latch, so it isn't looked at when the channel doesn't
                // latch.
                if (!channel.getBool(VID_LATCH, false)) return;
                note(true, display.hasLogicChannelLatch, "Logic Channel Latch: %0", name);
                return note(channel.getInteger(VID_TIMEOUT_MS_32) != 0, display.logicChannelLatchTimeout,
                            "Logic Channel Latch Timeout: %0", name);
            case TID_BITMAP_SEL:
                // Entries have their alternate graphics at RID_ENTRY_ALT_GRAPHIC and above. All
                // share one name, so a selector with ten of them is still listed once.
                for (const StoredReference& reference : listStoredReferences(channel.storeItem()))
                    note(reference.number == RID_ALT_GRAPHIC || reference.number >= RID_ENTRY_ALT_GRAPHIC,
                         display.alternateGraphics, "Alternate graphic(s) for bitmap selector %0", name);
                return;
            default:
                return;
        }
    }

    void searchPage(const SetupItemAdaptor& page) {
        // Collects the options of the page and its gauges in one flag, so that a page gives a
        // single entry however many gauges use them.
        bool isAntiAliased = hasAntiAliasingOption(page);
        for (const SetupItemAdaptor& gauge : page.childRange(TID_GAUGE)) {
            isAntiAliased |= hasAntiAliasingOption(gauge) && display.antiAliasingOptions.canBeAvailable();
            // The gate is a pointer to a member of DisplayTypeInfo, which picks this display's
            // gate for the feature.
            for (const auto& [name, gate] : listGaugeFeatures(gauge)) note(true, display.*gate, name);
        }
        note(isAntiAliased, display.antiAliasingOptions, "Screen %0: Anti-aliasing options",
             quor::formatInteger(page.getInteger(VID_IDNUM)));
    }

    /// Adds the measured values that something reads. Every setup has channels for all of them.
    void searchMeasuredValues(const SetupItemAdaptor& contents) {
        std::set<std::string> read;
        for (const StoredReference& reference : listStoredReferences(contents.storeItem())) {
            // A reference from an automatic item doesn't count here, since such an item may itself
            // be unused. If a gauge reads an automatic filter of a measured value, the filter's
            // own reference is passed over, but the gauge's reference leads to the filter, and the
            // filter's input is added below.
            const SetupItemAdaptor target = reference.target;
            if (target.getTid() == TID_OUTPUT && target.getBool(VID_PREDEFINED, false) &&
                VM5_getTid(reference.owner, nullptr) != TID_XREF &&
                !Velmora5::getValueOr<bool>(reference.owner, VID_AUTO, false))
                read.insert(target.getUtf8String(VID_NAME));
            // A target can stand for another channel through its first TID_XREF item. Reading the
            // target then counts as reading that channel too.
            const SetupItemAdaptor primary = target.getItem(TID_XREF, 0).getReference(RID_SENSOR_OUTPUT);
            if (primary && VM5_getTid(reference.owner, nullptr) != TID_XREF)
                read.insert(primary.getUtf8String(VID_NAME));
            if (target.getBool(VID_NJ_MOD_TYPE, false))
                read.insert(target.getReference(RID_INPUT).getUtf8String(VID_NAME));
        }
        // Only names that the display lists as scaled analogues matter, so other names in the set,
        // even an empty one, do no harm.
        for (const ScaledAnalogue& value : display.scaledAnalogues)
            if (read.contains(value.name)) add(value.gate, value.name);
    }

    const DisplayTypeInfo& display;
    std::set<String> names;
};

} // namespace

std::vector<UsedFeature> listUsedFeatures(const SetupItemAdaptor& contents, const DisplayTypeInfo& display) {
    FeatureSearch search(display);
    search.searchSetup(contents);
    // The list is a member of a local object, so without the explicit move it would be copied.
    return std::move(search.found);
}

std::vector<String> firmwareWarnings(const std::vector<UsedFeature>& features,
                                     const FirmwareVersion& firmware) {
    std::vector<String> warnings;
    for (const auto& [name, gate] : features) {
        if (gate.isAvailable(firmware.text)) continue;
        const String versions = readableVersions(gate.requiredVersions());
        // Without known versions the last part of the text stays empty, and the warning names only
        // the feature and the target's firmware.
        const String needed =
            versions.empty() ? String() : translate("Requires firmware version: %0").arg(versions);
        warnings.push_back(
            translate("%0: This feature may not be supported on the target device firmware version %1. %2")
                .arg(name)
                .arg(String(firmware.text))
                .arg(needed));
    }
    return warnings;
}
