#include "checks/conversion/output_conversion.h"

#include <map>
#include <set>

#include "can/receive/can_signal_items.h"
#include "can/transmit/conversion_channel.h"
#include "checks/conversion/colour_map_conversion.h"
#include "checks/conversion/input_conversion.h"
#include "checks/conversion/led_conversion.h"
#include "features/logic/latch_losses.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_names.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

bool isConvertedLedChannel(const ConversionContext& context, const SetupItemAdaptor& item) {
    if (!isLedConversion(context) || !item.getBool(VID_PREDEFINED, false)) return false;
    const std::string name = item.getUtf8String(VID_NAME);
    return name == "LED_brightness" ||
           std::ranges::any_of(context.sourceType.leds->items, [&](const DisplayLED& led) {
               const std::string ledName = led.name.text().toUtf8();
               return name == "LED_drive_" + ledName || name == "LED_flash_" + ledName;
           });
}

/// True for items that the program creates for power distribution units, such as "PDU2.Control4".
bool servesPowerUnit(const SetupItemAdaptor& item) {
    return item.getUtf8String(VID_NAME).starts_with("PDU");
}

/// Copies an item onto the one with the same name in the parent. Appends a copy if there is none.
SetupItemAdaptor copyNamedItem(const ConversionContext& context, const SetupItemAdaptor& item,
                               const SetupItemAdaptor& parent, SetupItemAdaptor namesake) {
    if (namesake)
        context.copyOnto(item, namesake);
    else
        namesake = context.appendCopy(item, parent);
    // The program has no page for these items of the target, so the user must be able to edit them.
    if (isConvertedLedChannel(context, item) || servesPowerUnit(item)) {
        namesake.insertValueT<uint8_t>(VID_PREDEFINED, 0);
        namesake.insertValueT<uint8_t>(VID_READONLY, 0);
    }
    return namesake;
}

bool isReadByUser(const SetupItemAdaptor& source) {
    return std::ranges::any_of(findUsersInStore(source), [](const SetupItemAdaptor& user) {
        return !user.getBool(VID_PREDEFINED, false);
    });
}

/// True for a CAN FD signal of the user if the target's display doesn't support CAN FD.
bool isOfUnknownCanFd(const ConversionContext& context, const SetupItemAdaptor& source) {
    return !context.targetType.hasCANFD && source.getTid() == TID_SOURCE &&
           source.getInteger(VID_PROTOCOL_TYPE) == canFdProtocol && !belongsToDisplay(context, source);
}

void convertCanSource(const ConversionContext& context, const SetupItemAdaptor& source,
                      const SetupItemAdaptor& port) {
    SetupItemAdaptor own = port.findChild(TID_SOURCE, source.getUtf8String(VID_NAME));
    if (!source.getBool(VID_PREDEFINED, false)) own = {};
    // The display's own signals are only copied if a channel of the user needs them.
    if (belongsToDisplay(context, source) && (own || !isReadByUser(source))) return;
    copyNamedItem(context, source, port, own);
}

// ---- Outputs

/// Returns the name of a kind of sensor, such as "Audio Control".
String nameOfSensorType(uint16_t tid) {
    const SensorTypeInfo& type = sensorTypeInfo(tid);
    if (type.tid != tid) return quor::formatInteger(tid);
    return type.scalingKind == ScalingKind::None ? String(std::string(type.name))
                                                 : scalingKindName(type.scalingKind);
}

bool isSensorTypeSupported(const ConversionContext& context, uint16_t tid) {
    constexpr uint16_t everywhere[] = {TID_BIT_STRING, TID_ERROR_STRING, TID_ALARM, TID_BITMAP_SEL,
                                       TID_ON_CHANGE};
    return context.targetType.supportsSensor(tid) || std::ranges::count(everywhere, tid);
}

bool isCopiedWhole(const ConversionContext& context, const SetupItemAdaptor& channel) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
    return !belongsToDisplay(context, channel) && sensor && isSensorTypeSupported(context, sensor.getTid()) &&
           !isOfUnknownCanFd(context, channel.getReference(RID_INPUT));
}

/// Returns a new name for a sensor whose name is taken in the target.
String freeSensorName(const ConversionContext& context, const SetupItemAdaptor& sensor) {
    return makeUniqueName({.prefix = sensor.getString(VID_NAME) + "."}, [&](const String& wanted) {
        return context.source.findChild(sensor.getTid(), wanted.toUtf8()) ||
               context.target.findChild(sensor.getTid(), wanted.toUtf8());
    });
}

/// Ensures that a copy of the channel finds its sensor in the target.
void ensureSensorOf(const ConversionContext& context, const SetupItemAdaptor& channel) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
    if (sensor.getParent().getParent() == channel) return; // a library sensor is copied with its channel
    const uint16_t vid = VM5_getReferenceVid(channel.storeItem(), RID_SENSOR);
    // Some kinds of sensors exist only once in a setup, so the target's own is used. Colour gradients are
    // copied, as each has its own colours.
    const SetupItemAdaptor own = context.target.getItem(sensor.getTid(), 0);
    const bool isOnlyOne =
        isInstanceBoundSensorType(sensor.getTid()) && sensor.getTid() != TID_COLOUR_GRADIENT;
    if (own && isOnlyOne && vid == VID_NAME) return renameInStore(sensor, own.getString(VID_NAME));
    const Velmora5::ItemHandle contents = context.target.storeItem();
    const Velmora5::ItemHandle namesake =
        Velmora5::valueKind(vid) == Velmora5::ValueKind::Text
            ? VM5_findShallowUtf8(contents, sensor.getTid(), vid, sensor.getUtf8String(vid).c_str())
            : VM5_findShallow(contents, sensor.getTid(), vid, sensor.getBytes(vid).data());
    if (namesake && (vid != VID_NAME || sensor.getBool(VID_PREDEFINED, false) ||
                     VM5_getTreeHash(namesake) == VM5_getTreeHash(sensor.storeItem())))
        return;
    if (namesake) renameInStore(sensor, freeSensorName(context, sensor));
    context.appendCopy(sensor, context.target);
}

/// True if this is a channel of the source's display that the target lacks, or uses for something else.
bool isLeftBehind(const ConversionContext& context, const SetupItemAdaptor& channel) {
    return channel.getTid() == TID_OUTPUT && belongsToDisplay(context, channel) &&
           (!context.target.findChild(TID_OUTPUT, channel.getUtf8String(VID_NAME)) ||
            measuresSomethingElse(context, channel));
}

/// Returns the names of a channel's inputs, by the numbers of its references.
std::map<uint16_t, std::string> inputsOf(const SetupItemAdaptor& channel) {
    std::map<uint16_t, std::string> inputs;
    for (const SetupItemAdaptor reference : channel.childRange(TID_REFERENCE)) {
        const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
        if (number >= RID_INPUT && number <= RID_LAST_INPUT)
            inputs[number] = reference.getUtf8String(VID_NAME);
    }
    return inputs;
}

/// Returns a setup's own channel of the same name. Its companion in other units has the name, if there is
/// one.
SetupItemAdaptor findTwin(const SetupItemAdaptor& contents, const SetupItemAdaptor& channel) {
    const SetupItemAdaptor named = contents.findChild(TID_OUTPUT, nameForUsers(channel).toUtf8());
    const SetupItemAdaptor primary = relativeOf(named, RID_SENSOR_OUTPUT);
    return primary ? primary : named;
}

/// Returns which inputs of a predefined channel the user has changed or cleared.
std::set<uint16_t> inputsOfUser(const ConversionContext& context, const SetupItemAdaptor& channel) {
    const auto now = inputsOf(channel);
    auto usual = inputsOf(findTwin(context.usual, channel));
    std::set<uint16_t> numbers;
    for (const auto& [number, name] : now)
        if (const auto found = usual.find(number); found == usual.end() || found->second != name)
            numbers.insert(number);
    for (const auto& [number, name] : usual)
        if (!now.contains(number)) numbers.insert(number);
    return numbers;
}

/// Copies an input. False if the target lacks its channel.
bool convertInput(const ConversionContext& context, const SetupItemAdaptor& channel, uint16_t number,
                  const SetupItemAdaptor& own) {
    const SetupItemAdaptor input = ChannelLimits{channel, number, {}}.channel();
    if (input && isLeftBehind(context, input)) return false;
    context.copyReference(channel, number, own, number);
    return true;
}

/// Copies the settings of a predefined channel's sensor if the user has changed them.
void convertOwnSensor(const ConversionContext& context, const SetupItemAdaptor& channel) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
    const auto twinIn = [&](const SetupItemAdaptor& contents) {
        return contents.findChild(sensor.getTid(), sensor.getUtf8String(VID_NAME));
    };
    const SetupItemAdaptor usual = sensor ? twinIn(context.usual) : sensor;
    const SetupItemAdaptor own = sensor ? twinIn(context.target) : sensor;
    if (usual && own && VM5_getTreeHash(usual.storeItem()) != VM5_getTreeHash(sensor.storeItem()))
        context.copyOnto(sensor, own);
}

/// Reports the lost inputs of the display's own lap timing.
void reportLostLapTiming(const ConversionContext& context, const SetupItemAdaptor& channel,
                         const std::set<uint16_t>& inputs) {
    quor::StringList names;
    for (const uint16_t number : inputs)
        if (const SetupItemAdaptor input = ChannelLimits{channel, number, {}}.channel())
            names.push_back(nameForUsers(input));
    if (!names.empty())
        context.reportLostWork(translate("Lap Timing can't be converted: %0").arg(listOfNames(names)));
}

/// Counts the readers of a channel and of its companion in other units. Lost events, and lost inputs of the
/// display's own channels, are reported by themselves.
size_t countReaders(const SetupItemAdaptor& channel) {
    const SetupItemAdaptor companion = channel ? relativeOf(channel, RID_UNITS_COMPANION) : channel;
    size_t count = 0;
    for (const SetupItemAdaptor& member : {channel, companion})
        if (member)
            count += std::ranges::count_if(findUsersInStore(member), [&](const SetupItemAdaptor& user) {
                return user.getTid() != TID_XREF && user.getTid() != TID_KEYPAD_EVENT && user != companion &&
                       !user.getBool(VID_PREDEFINED, false);
            });
    return count;
}

/// True if the display logs the channel's input, or the source of this input.
bool isLogged(const SetupItemAdaptor& channel) {
    const SetupItemAdaptor input = channel.getReference(RID_INPUT);
    return input.hasValue(VID_ABS_RATE) || input.getReference(RID_INPUT).hasValue(VID_ABS_RATE);
}

/// Converts the settings of a predefined channel. False if lost inputs are still to be reported.
bool convertPredefinedChannel(const ConversionContext& context, const SetupItemAdaptor& channel) {
    const String name = nameForUsers(channel);
    // The inputs of the event manager are converted separately, as their numbers differ between displays.
    const std::set<uint16_t> inputs =
        name == "EVENT MGR" ? std::set<uint16_t>() : inputsOfUser(context, channel);
    const SetupItemAdaptor own = findTwin(context.target, channel);
    if (!own) {
        if (channel.hasValue(VID_LT_TYPE)) {
            reportLostLapTiming(context, channel, inputs);
            return true;
        }
        const SetupItemAdaptor usual = findTwin(context.usual, channel);
        if (countReaders(channel) > countReaders(usual) || (isLogged(channel) && !isLogged(usual)))
            context.reportInfo(
                translate("Skipped predefined channel '%0'; The target setup type does not define it.")
                    .arg(name));
        return inputs.empty() || channel.getBool(VID_HIDDEN, false);
    }
    context.copySettings(channel, own);
    convertOwnSensor(context, channel);
    bool isWhole = true;
    for (const uint16_t number : inputs) isWhole &= convertInput(context, channel, number, own);
    return isWhole;
}

void reportSkippedOutput(const ConversionContext& context, ColourMapConversion& colourMaps,
                         const SetupItemAdaptor& channel) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
    String reason = translate("Missing sensor");
    if (sensor && colourMaps.collectGauges(channel))
        reason = translate("Sensor type not supported (%0), channel will be converted to colour map.")
                     .arg(nameOfSensorType(sensor.getTid()));
    else if (sensor)
        reason = translate("Sensor type not supported (%0)").arg(nameOfSensorType(sensor.getTid()));
    context.reportWarning(translate("Output '%0' skipped: %1").arg(nameForUsers(channel)).arg(reason));
}

/// Removes companions that their channels no longer refer to. A setup with such companions can't be opened.
void removeStrayCompanions(const SetupItemAdaptor& contents) {
    std::vector<SetupItemAdaptor> strays;
    for (const SetupItemAdaptor channel : contents.childRange(TID_OUTPUT)) {
        const SetupItemAdaptor primary = relativeOf(channel, RID_SENSOR_OUTPUT);
        const auto isKnownAs = [&](uint16_t number) { return relativeOf(primary, number) == channel; };
        if (primary && !isKnownAs(RID_RAW_COMPANION) && !isKnownAs(RID_UNITS_COMPANION) &&
            !isKnownAs(RID_REVERT_COMPANION))
            strays.push_back(channel);
    }
    for (SetupItemAdaptor& stray : strays) stray.remove();
}

/// Removes hidden channels of CAN messages that couldn't be converted.
void removeUnusedConversionChannels(const SetupItemAdaptor& contents) {
    std::vector<SetupItemAdaptor> unused;
    for (const SetupItemAdaptor channel : contents.childRange(TID_OUTPUT))
        if (isConversionChannelName(channel.getString(VID_NAME)) && findUsersInStore(channel).empty())
            unused.push_back(channel);
    for (SetupItemAdaptor& channel : unused) channel.remove();
}

/// Returns the name of the channel that the user has chosen for an input. Skips filters and conversions.
String nameOfInput(const SetupItemAdaptor& reader, uint16_t number) {
    const SetupItemAdaptor channel = ChannelLimits{reader, number, {}}.channel();
    return (channel ? channel : reader.findReferenceItem(number)).getString(VID_NAME);
}

/// Returns the number of the corresponding input of the target's event manager, or 0 if it has none.
uint16_t eventManagerInput(const ConversionContext& context, uint16_t number) {
    const DisplayTypeInfo &from = context.sourceType, &to = context.targetType;
    if (number == from.variableLEDBrightnessRID)
        return to.leds && to.leds->brightnessSignal ? 0 : to.variableLEDBrightnessRID;
    if (number == RID_PERFORMANCE_HUD) return to.performanceHud.canBeAvailable() ? number : 0;
    if (number != uint16_t(EventManagerItem::Input::Brightness)) return number;
    const bool hasSame = from.hasNightMode ? to.hasNightMode : to.hasBrightnessInput;
    return hasSame ? number : 0;
}

/// Converts the identifier of the CAN message that selects the page or reports pressed buttons.
void convertOwnFrame(const ConversionContext& context, const SetupItemAdaptor& manager, SetupItemAdaptor own,
                     const CanIdPlace& place, bool DisplayTypeInfo::* isOffered, const char* lossText) {
    if (!(context.sourceType.*isOffered)) return;
    own.deleteValue(place.standardVid);
    own.deleteValue(place.extendedVid);
    const std::optional<quor::CanId> id = readCanId(manager, place);
    if (!id) return;
    if (context.targetType.*isOffered &&
        manager.getValueOr<uint8_t>(VID_CAN_PORT, 1) <= context.targetType.nCAN)
        writeCanId(own, place, *id);
    else if (id != readCanId(context.usual.findChild(TID_OUTPUT, "EVENT MGR"), place))
        context.reportLostWork(translate(lossText).arg(quor::formatCanId(*id)));
}

/// Removes the brightness levels for day and night if the target has no night mode.
void dropUnknownBrightness(const ConversionContext& context, const SetupItemAdaptor& manager,
                           SetupItemAdaptor own) {
    if (context.targetType.hasNightMode) return;
    const SetupItemAdaptor usual = context.usual.findChild(TID_OUTPUT, "EVENT MGR");
    bool isChanged = false;
    for (const uint16_t vid : {VID_SCREEN_BRIGHT_DAY, VID_SCREEN_BRIGHT_NIGHT, VID_SHIFTLIGHT_BRIGHT_DAY,
                               VID_SHIFTLIGHT_BRIGHT_NIGHT}) {
        isChanged |= manager.getBytes(vid) != usual.getBytes(vid);
        own.deleteValue(vid);
    }
    if (isChanged)
        context.reportLostWork(translate("The levels of brightness by day and by night can't be converted"));
}

void convertOwnFrames(const ConversionContext& context, const SetupItemAdaptor& manager,
                      SetupItemAdaptor own) {
    convertOwnFrame(context, manager, own, pageSelectCanId, &DisplayTypeInfo::hasPageSelectLegacyCAN,
                    "Page selection by CAN ID can't be converted: %0");
    convertOwnFrame(context, manager, own, externalButtonsCanId, &DisplayTypeInfo::hasButtonSourceCAN,
                    "Buttons by CAN ID can't be converted: %0");
    if (own.getValueOr<uint8_t>(VID_CAN_PORT, 1) > context.targetType.nCAN) own.deleteValue(VID_CAN_PORT);
    // Removes the CAN message by which new setups select the page, as the source selects it by a channel.
    if (!context.sourceType.hasPageSelectLegacyCAN && context.targetType.hasPageSelectLegacyCAN &&
        manager.getReference(pageSelectReference(context.sourceType)))
        own.deleteValue(pageSelectCanId.extendedVid);
}

bool isSentOnLostPort(const ConversionContext& context, const SetupItemAdaptor& channel) {
    return !belongsToDisplay(context, channel) &&
           channel.getValueOr<uint8_t>(VID_CAN_PORT, 0) >= context.targetType.nCAN;
}

/// Reports power distribution units, whose channels and messages now belong to the user.
void reportPowerUnits(const ConversionContext& context) {
    quor::StringList units;
    for (const SetupItemAdaptor channel : context.target.childRange(TID_OUTPUT)) {
        if (!servesPowerUnit(channel) || channel.getReference(RID_SENSOR).getTid() != TID_PDU_CONTROL)
            continue;
        const String unit = channel.getString(VID_NAME).BeforeFirst('.');
        if (std::ranges::count(units, unit) == 0) units.push_back(unit);
    }
    if (!units.empty())
        context.reportWarning(translate("Power distribution units keep their current limits, for which this "
                                        "display has no page: %0")
                                  .arg(listOfNames(units)));
}

} // namespace

bool belongsToDisplay(const ConversionContext& context, const SetupItemAdaptor& item) {
    return item.getBool(VID_PREDEFINED, false) && !isConvertedLedChannel(context, item) &&
           !servesPowerUnit(item);
}

quor::StringList userFramesOnPort(const ConversionContext& context, uint32_t number) {
    quor::StringList names;
    const SetupItemAdaptor port = context.source.getParent().getItem(EQUIP_EXTERNAL, number);
    for (const SetupItemAdaptor signal : port.childRange(TID_SOURCE))
        if (!belongsToDisplay(context, signal)) names.push_back(signal.getString(VID_NAME));
    for (const SetupItemAdaptor channel : context.source.childRange(TID_OUTPUT))
        if (channel.getValueTP<uint8_t>(VID_CAN_PORT) == number && isSentOnLostPort(context, channel))
            names.push_back(channel.getString(VID_NAME));
    return names;
}

void convertInputGroups(const ConversionContext& context) {
    quor::StringList lostSignals;
    for (uint32_t index = 0;
         const SetupItemAdaptor port : context.source.getParent().childRange(EQUIP_EXTERNAL)) {
        const SetupItemAdaptor targetPort = context.target.getParent().getItem(EQUIP_EXTERNAL, index++);
        if (!targetPort) {
            if (const quor::StringList names = userFramesOnPort(context, index - 1); !names.empty())
                context.reportLostWork(translate("What CAN port %0 receives and sends can't be converted: %1")
                                           .arg(index)
                                           .arg(listOfNames(names)));
            continue;
        }
        context.copyValues(port, targetPort);
        for (const uint16_t tid : Velmora5::getTypeList(port.storeItem())) {
            for (const SetupItemAdaptor child : port.childRange(tid)) {
                if (isOfUnknownCanFd(context, child))
                    lostSignals.push_back(withoutProgramEndings(child.getString(VID_NAME)));
                else if (tid == TID_SOURCE)
                    convertCanSource(context, child, targetPort);
                else
                    context.appendCopy(child, targetPort);
            }
        }
    }
    if (!lostSignals.empty())
        context.reportLostWork(
            translate("CAN FD signals can't be converted: %0").arg(listOfNames(lostSignals)));
}

void convertOutputs(const ConversionContext& context, ColourMapConversion& colourMaps) {
    quor::StringList channelsWithLostInputs, lostRequests;
    LatchLosses lostLatches(context.sourceType, context.targetType);
    const SetupItemAdaptor portsOfPowerUnits = context.target.getItem(TID_PDU_CONTROL, 0);
    if (const SetupItemAdaptor ports = context.source.getItem(TID_PDU_CONTROL, 0); ports && portsOfPowerUnits)
        context.copyOnto(ports, portsOfPowerUnits);
    for (const SetupItemAdaptor channel : context.source.childRange(TID_OUTPUT)) {
        context.progress.throwIfCancelled();
        // A companion is only copied if its channel is copied.
        const SetupItemAdaptor primary = relativeOf(channel, RID_SENSOR_OUTPUT);
        if (primary && !isCopiedWhole(context, primary)) continue;
        if (isSentOnLostPort(context, channel)) continue;
        if (isOfUnknownCanFd(context, channel.getReference(RID_INPUT))) continue;
        if (belongsToDisplay(context, channel)) {
            if (measuresSomethingElse(context, channel)) continue;
            if (!convertPredefinedChannel(context, channel))
                channelsWithLostInputs.push_back(nameForUsers(channel));
        } else if (!context.targetType.hasCanRequest &&
                   channel.getReference(RID_SENSOR).getTid() == TID_CAN_TX_WAKEUP) {
            lostRequests.push_back(channel.getString(VID_NAME));
        } else if (isCopiedWhole(context, channel)) {
            ensureSensorOf(context, channel);
            lostLatches.add(channel, copyNamedItem(context, channel, context.target,
                                                   context.target.findChild(
                                                       TID_OUTPUT, channel.getUtf8String(VID_NAME))));
        } else {
            reportSkippedOutput(context, colourMaps, channel);
        }
    }
    reportPowerUnits(context);
    removeStrayCompanions(context.target);
    removeUnusedConversionChannels(context.target);
    for (const String& text : lostLatches.texts()) context.reportLostWork(text);
    if (!lostRequests.empty())
        context.reportLostWork(
            translate("CAN requests can't be converted: %0").arg(listOfNames(lostRequests)));
    if (!channelsWithLostInputs.empty())
        context.reportLostWork(translate("Inputs of the display's own channels can't be converted: %0")
                                   .arg(listOfNames(channelsWithLostInputs)));
}

void convertEventManager(const ConversionContext& context) {
    const SetupItemAdaptor manager = context.source.findChild(TID_OUTPUT, "EVENT MGR");
    SetupItemAdaptor own = context.target.findChild(TID_OUTPUT, "EVENT MGR");
    if (!manager || !own) return;
    for (const uint16_t vid : manager.getValueList())
        if (vid != VID_NAME && vid != VID_IDNUM && vid != VID_OUTPUT && vid != VID_PREDEFINED)
            VM5_copyValue(vid, manager.storeItem(), own.storeItem());
    convertOwnFrames(context, manager, own);
    dropUnknownBrightness(context, manager, own);
    const std::set<uint16_t> ofUser = inputsOfUser(context, manager);
    for (const uint16_t input : ofUser)
        if (const uint16_t ownInput = eventManagerInput(context, input)) own.removeReference(ownInput);
    for (const SetupItemAdaptor reference : manager.childRange(TID_REFERENCE)) {
        const auto input = reference.getValueOr<uint16_t>(VID_RID, 0);
        if (isLeftBehind(context, manager.getReference(input))) {
            if (ofUser.contains(input))
                context.reportLostWork(translate("%0 can't be converted: %1")
                                           .arg(EventManagerItem::inputName(context.sourceType, input))
                                           .arg(nameOfInput(manager, input)));
            continue;
        }
        if (const uint16_t ownInput = eventManagerInput(context, input))
            context.copyReference(manager, input, own, ownInput);
        else
            context.reportLostWork(
                translate(input == RID_PERFORMANCE_HUD ? "The performance HUD can't be converted: %0"
                          : input == context.sourceType.variableLEDBrightnessRID
                              ? "The brightness of the LEDs can't be controlled by a channel any more: %0"
                              : "The brightness of the screen can't be controlled by a channel any more: %0")
                    .arg(nameOfInput(manager, input)));
    }

    const uint16_t number = pageSelectReference(context.sourceType);
    const bool isNumberedOtherwise =
        context.sourceType.hasSelectablePageNumbering || context.targetType.hasSelectablePageNumbering;
    const SetupItemAdaptor selector = manager.getReference(number);
    if (!isNumberedOtherwise || !selector || isLeftBehind(context, selector)) return;
    own.removeReference(RID_INPUT);
    own.removeReference(RID_PAGE_SELECT);
    context.appendCopy(manager.findReferenceItem(number), own)
        .insertValueT<uint16_t>(VID_RID, pageSelectReference(context.targetType));
}
