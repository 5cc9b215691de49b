/*
 * Brings a setup to the state its display type expects, by adding absent screens, sensors,
 * channels and gauges and renaming old ones. The step registered at the end makes one builder per
 * setup and runs update for a file, or buildNewSetup, which itself ends in update. The building
 * blocks look for an item before appending it, and report whether it is new, so repeated runs
 * don't duplicate items and callers wire up only new ones. References carry the target's type and
 * name, so a renamed item needs its references renamed with it.
 */
#include "setup/predefined/predefined_channel_builder.h"

#include "framework/base/exception.h"
#include "maths/math_operator_list.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file.h"
#include "setup/model/unique_name.h"
#include "setup/predefined/default_screens.h"
#include "setup/predefined/input_channels.h"
#include "setup/predefined/led_channels.h"
#include "setup/predefined/status_channels.h"
#include "setup/predefined/trip_channels.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/store_values.h"
#include "setup/store/velmora_error.h"

using Builder = PredefinedChannelBuilder;
using Found = Builder::Found;
using Item = Builder::Item;

namespace {

Item crossReference(const Item& item, uint16_t number) {
    return item.getItem(TID_XREF, 0).getReference(number);
}

/// Returns the channel that a companion for other units belongs to. Returns any other item itself.
Item behindUnitsCompanion(const Item& item) {
    const Item primary = crossReference(item, RID_SENSOR_OUTPUT);
    // The link must hold in both directions. If A names B as its output and B names A as its
    // companion, A yields B. If B doesn't point back, A is returned itself.
    return primary && crossReference(primary, RID_UNITS_COMPANION) == item ? primary : item;
}

} // namespace

// ---- The run

void Builder::buildNewSetup() {
    ensureScreens(*this);
    ensureSingletons(true);
    createEventManager(*this);
    if (!type.analogues.empty()) {
        ensureAnalogueInputs(*this);
        ensureScreenSelector(*this);
    }
    // Adds the rest. The items made above are found again there and not duplicated.
    update();
}

void Builder::update() {
    if (info.getTid() == TID_SCREEN_PAGES) return; // a package of screens
    ensureScreens(*this);
    nameHolderGauges(ensureScreen(*this, PAGE_ALL_SCREENS));
    ensureLoggerGauge(*this);
    ensureEventManager(*this);
    ensureSingletons(false);
    // Runs after ensureSingletons and before the device channels, so those already meet the new
    // sensor names.
    migrateSensorNames();
    if (type.id == DISPLAY_TEST)
        ensureConnections(*this);
    else
        buildDeviceChannels();
    nameHolderGauges(ensureScreen(*this, PAGE_ALL_SCREENS)); // again for new gauges
    orderGaugeValues(*this);
    // Comes last because it judges channels by their sensors and inputs, which the steps above may
    // still create.
    markPredefinedNames();
}

/// Adds the items for the display's features. Later functions use the items of earlier ones.
void Builder::buildDeviceChannels() {
    ensureAnalogueInputs(*this);
    ensureSpeedInputs(*this);
    ensureLapTiming(*this);
    ensureTripComputer(*this);
    ensureButtonInputs(*this);
    ensureThermocouple(*this);
    ensureInternalTemperature(*this);
    ensureBatteryVoltage(*this);
    ensureLogStatus(*this);
    ensureConnections(*this);
    ensureSecondConnection(*this);
    ensureSmsAlert(*this);
    ensureStatusChannels(*this);
    ensureScreenSelector(*this);
    ensureDisplayInfoChannels(*this);
    ensureGps(*this);
    ensureLeds(*this);
    ensureAudioVolume(*this);
    ensureLowSideDriverGauges(*this);
    ensureMenuControl(*this);
    ensureLogicChannels(*this);
    if (type.id == DISPLAY_KLX_JW7) ensureEditionChannels(*this);
}

void Builder::ensureSingletons(bool isNewSetup) const {
    if (const Item integrator = ensureSingleton(TID_INTEGRATOR, "Integrator"))
        set(integrator, VID_OUTPUT_TYPE, numeric);
    ensureSingleton(TID_IF_SENSOR, "If sensor");
    ensureSingleton(TID_CASE, "Case sensor");
    ensureSingleton(TID_HISTORY_STRING, "History string");
    // A new setup gets the remaining three in the same run, when update calls this function again
    // with false.
    if (isNewSetup) return;
    ensureSingleton(TID_TOGGLE_SSR, "TOGGLE_SENSOR");
    ensureSingleton(TID_VALUE_OUT_OF_RANGE, "Error Text");
    ensureSingleton(TID_COLOUR_GRADIENT, "Colour Map Operation");
}

/// Creates two sensors, or renames them if an older program gave them other names.
void Builder::migrateSensorNames() const {
    const std::string ending = type.id == DISPLAY_KLX_JW7 ? " Operation" : " Sensor";
    // The old name has two spaces: "Timeout " and " Sensor" give "Timeout  Sensor", which becomes
    // "Timeout Sensor".
    migrateSensor(TID_TIMEOUT_SSR, "Timeout " + ending, "Timeout" + ending);
    migrateSensor(TID_ETA_SSR, "ETA SSR", "ETA_SSR");
}

void Builder::migrateSensor(uint16_t tid, const std::string& oldName, const std::string& newName) const {
    if (!type.supportsSensor(tid)) return;
    if (Item old = find(info, tid, oldName)) {
        // If both names exist, the old sensor is dropped and the rename then only redirects its
        // references to the remaining one. Otherwise the rename changes the sensor and its
        // references together.
        if (find(info, tid, newName)) old.remove();
        rename(tid, oldName, newName);
    } else {
        // ensureSingleton searches by type, so a sensor with some third name is kept and not
        // renamed.
        ensureSingleton(tid, newName);
    }
}

namespace {

/// True for a channel that is received by CAN. The display's own channels never are.
bool isReceived(const Item& channel) {
    constexpr int mostStages = 64; // stages may form a loop
    // Walks back through stages with a VID_NJ_MOD_TYPE to the first input without one. A channel
    // behind two stages still counts as received if a CAN source feeds the first of them.
    Item input = channel.getReference(RID_INPUT);
    for (int count = 0; input.hasValue(VID_NJ_MOD_TYPE) && count < mostStages; ++count)
        input = input.getReference(RID_INPUT);
    return input.getTid() == TID_SOURCE || input.getTid() == TID_DUDAZ_CAN_SOURCE;
}

/// True if the sensor computes one of the user's own channels, whose name is now that of a display's channel.
bool isSensorOfUser(const std::string& channelName, const Item& sensor) {
    // A channel without a sensor isn't claimed for the user. Below, three names are tested, each
    // against the sensor that the display's own channel would have. With any other name the answer
    // is false.
    if (!sensor) return false;
    if (channelName == "Odometer") return sensor.getTid() != TID_ODOMETER_SSR;
    if (channelName == "Distance Trip") return sensor.getTid() != TID_JW99_DISTANCE;
    return channelName == "Speed Input" && !isIdentityScalar(sensor);
}

} // namespace

void Builder::markPredefinedNames() const {
    for (const Item named : info.childRange(TID_OUTPUT)) {
        const std::string name = named.getUtf8String(VID_NAME);
        if (!type.isPredefinedName(name)) continue;
        // The checks look at the main channel, since that one has the sensor and the input, but
        // the mark goes on the item that bears the name.
        const Item channel = behindUnitsCompanion(named);
        if (!isReceived(channel) && !isSensorOfUser(name, channel.getReference(RID_SENSOR)))
            set(named, VID_PREDEFINED, 1);
    }
}

// ---- Building blocks

Item Builder::find(const Item& parent, uint16_t tid, const std::string& name) const {
    return parent.findChild(tid, name);
}

Item Builder::findChannel(const std::string& name) const {
    // The result may have another name than the one asked for, if that name belongs to a units
    // companion.
    return behindUnitsCompanion(find(info, TID_OUTPUT, name));
}

bool Builder::refersTo(const Item& item, uint16_t number, const Item& target) const {
    const Item present = item.getReference(number);
    // A reference to the target's units companion counts as well, so refer doesn't replace a
    // user's choice of other units.
    return present == target || behindUnitsCompanion(present) == target;
}

void Builder::requireWritten(bool isWritten) const {
    if (!isWritten) throw VelmoraError(Velmora5::Session(VM5_getItemSession(info.storeItem())));
}

Item Builder::appendItem(Item parent, uint16_t tid) const {
    const Item item = parent.appendItem(tid);
    requireWritten(bool(item));
    return item;
}

bool Builder::setText(Item item, uint16_t vid, const std::string& text) const {
    if (item.findUtf8String(vid) == text) return false;
    requireWritten(item.setUtf8(vid, text));
    return true;
}

bool Builder::set(Item item, uint16_t vid, double number) const {
    // The identifier decides how the number is stored, so callers can pass integers and reals
    // alike.
    if (Velmora5::valueKind(vid) == Velmora5::ValueKind::Real) {
        if (item.getValueTP<double>(vid) == number) return false;
        requireWritten(item.insertValueT<double>(vid, number));
    } else {
        // The detour through a signed type is needed for negative numbers, whose direct conversion
        // from double to unsigned is undefined. Fractions are cut off: 2.7 is stored as 2.
        const auto integer = uint64_t(int64_t(number));
        // Presence is tested as well, so that a 0 is still written where there was no value.
        if (item.hasValue(vid) && item.getInteger(vid) == integer) return false;
        requireWritten(item.setInteger(vid, integer));
    }
    return true;
}

bool Builder::refer(Item item, uint16_t number, const Item& target) const {
    // An empty target changes nothing; in particular, it doesn't clear a present reference.
    if (!target || refersTo(item, number, target)) return false;
    item.createReference(number, VID_NAME, target);
    return true;
}

bool Builder::setEntryCount(Item item, uint16_t tid, size_t count) const {
    if (item.itemCount(tid) == count) return false;
    item.setItemCount(tid, count);
    return true;
}

// Appends one entry per step, in order: a constant goes to VID_DOUBLE, an operator code to
// VID_OPERATOR. Nothing is looked up first, so a second call for the same sensor would add the
// formula again.
void Builder::appendFormula(const Item& sensor, std::span<const qtr::MathOperatorEntry> steps) const {
    for (const qtr::MathOperatorEntry& step : steps) {
        const Item entry = appendItem(sensor, TID_GROUP);
        if (step.code == qtr::DisplayOperator::Number)
            set(entry, VID_DOUBLE, step.constant);
        else
            set(entry, VID_OPERATOR, int(step.code));
    }
}

void Builder::report(const quor::String& message) const {
    if (checks) checks->addAdhocInfo(message);
}

Found Builder::ensureNamed(Item parent, uint16_t tid, const std::string& name) const {
    if (const Item item = find(parent, tid, name)) return {item, false};
    const Item item = appendItem(std::move(parent), tid);
    setName(item, name);
    return {item, true};
}

Item Builder::ensureSingleton(uint16_t tid, const std::string& name) const {
    if (!type.supportsSensor(tid)) return {};
    // Any sensor of the type will do, whatever its name. The name given here is used only for a
    // new one.
    Item item = info.getItem(tid, 0);
    if (!item) item = ensureSensor(tid, name).item;
    set(item, VID_PREDEFINED, 1);
    return item;
}

Found Builder::ensureChannel(const std::string& name, uint16_t outputType) const {
    Found channel = ensureSensor(TID_OUTPUT, name);
    channel.item = behindUnitsCompanion(channel.item);
    // A user's channel with this name is renamed first, so the second ensureSensor finds the name
    // free and creates the display's own channel beside it.
    if (!channel.isNew && belongsToUser(channel.item, name)) {
        renameOutOfTheWay(channel.item, name);
        channel = ensureSensor(TID_OUTPUT, name);
    }
    // The output type is set only at creation and stays as it is in existing channels. The mark
    // below is written each time, which keeps belongsToUser from claiming the channel in the next
    // run.
    if (channel.isNew) set(channel.item, VID_OUTPUT_TYPE, outputType);
    set(channel.item, VID_PREDEFINED, 1);
    return channel;
}

Found Builder::ensureChannel(const std::string& name, const Item& sensor,
                             std::initializer_list<Item> inputs) const {
    Found channel = ensureChannel(name);
    // An existing channel keeps its sensor and inputs, even if they differ from those passed in.
    if (!channel.isNew) return channel;
    refer(channel.item, RID_SENSOR, sensor);
    uint16_t number = 0;
    // Inputs are numbered from 1. An empty one is skipped but uses up its number: for A, empty, B
    // the references are 1 and 3.
    for (const Item& input : inputs) refer(channel.item, ++number, input);
    return channel;
}

Found Builder::ensureHeldChannel(const std::string& name, const Item& sensor,
                                 std::initializer_list<Item> inputs) const {
    Found channel = ensureChannel(name, sensor, inputs);
    if (channel.isNew) appendHolderGauge(*this, channel.item);
    return channel;
}

/// True for a channel without the mark of the display's own ones. Users can't give reserved names, so an old
/// setup may have only forgotten the mark there.
bool Builder::belongsToUser(const Item& channel, const std::string& name) const {
    // Without the mark, a received channel is the user's even under a reserved name, while one
    // that isn't received is the user's only if the name isn't reserved.
    return channel.getInteger(VID_PREDEFINED) == 0 && (isReceived(channel) || !type.isPredefinedName(name));
}

/// Renames a channel of the user that has the name of one of the display's own.
void Builder::renameOutOfTheWay(const Item& channel, const std::string& name) const {
    const Item sensor = channel.getReference(RID_SENSOR);
    const quor::String newName =
        makeUniqueName({.prefix = quor::String(name) + "."}, [&](const quor::String& tried) {
            // The new name must be free among channels and among sensors of this type, since the
            // sensor may be renamed to it too.
            return find(info, TID_OUTPUT, tried.toUtf8()) || find(info, sensor.getTid(), tried.toUtf8());
        });
    if (sensor.getUtf8String(VID_NAME) == name) rename(sensor.getTid(), name, newName.toUtf8());
    std::vector<Item> members{channel};
    for (const uint16_t number : {RID_UNITS_COMPANION, RID_RAW_COMPANION})
        if (const Item companion = crossReference(channel, number)) members.push_back(companion);
    // Companions keep their endings. If "Boost" becomes "Boost.1", a companion "Boost raw" becomes
    // "Boost.1 raw". Members whose name doesn't start with the old one are left alone.
    for (const Item& member : members)
        if (const std::string former = member.getUtf8String(VID_NAME); former.starts_with(name))
            rename(TID_OUTPUT, former, newName.toUtf8() + former.substr(name.size()));
    // rename reaches only items and references, so names inside scripts need this separate call.
    renameChannelInScripts(info, name, newName);
    report(quor::translate("Setup Upgrade: '%0' channel renamed to '%1' to avoid conflict with predefined "
                           "channel.")
               .arg(quor::String(name))
               .arg(newName));
}

Item Builder::identityScalar() {
    // Tidying walks the whole setup, so it is done once per builder, before the first scalar is
    // handed out.
    if (!areScalarsTidy) tidyIdentityScalars();
    areScalarsTidy = true;
    const Item scalar = ensureIdentityScalar(info);
    requireWritten(bool(scalar));
    return scalar;
}

/// Keeps only the last sensor that doesn't change values. Older programs made a sensor for each use.
void Builder::tidyIdentityScalars() const {
    // The old name is changed first so that its references point to the common name. They still
    // find a sensor after the duplicates are gone.
    rename(TID_SCALAR, "x1 Scalar", identityScalarName);
    std::vector<Item> scalars;
    for (const Item scalar : info.childRange(TID_SCALAR))
        if (scalar.getUtf8String(VID_NAME) == identityScalarName) scalars.push_back(scalar);
    // Of three scalars, those at 0 and 1 are removed. Adding 1 to the index, rather than
    // subtracting it from the size, avoids unsigned wrap-around for an empty list.
    for (size_t index = 0; index + 1 < scalars.size(); ++index) scalars[index].remove();
}

namespace {

/// Replaces the old name in all references below an item.
void renameReferences(const Builder& builder, Velmora5::ItemHandle item, uint16_t tid,
                      const std::string& oldName, const std::string& newName) {
    // Visits children of every type, at any depth. The type in VID_REF is compared too, because a
    // channel and its sensor may share a name.
    for (const uint16_t type : Velmora5::getTypeList(item)) {
        for (const Velmora5::ItemHandle child : Velmora5::ItemIterator(item, type)) {
            const bool isMeant = type == TID_REFERENCE &&
                                 Velmora5::findValue<uint16_t>(child, VID_REF) == tid &&
                                 Velmora5::getUtf8String(child, VID_NAME) == oldName;
            if (isMeant) builder.setName(child, newName);
            renameReferences(builder, child, tid, oldName, newName);
        }
    }
}

} // namespace

void Builder::rename(uint16_t tid, const std::string& oldName, const std::string& newName) const {
    if (const Item item = find(info, tid, oldName)) setName(item, newName);
    // Starts at the parent of info, so references outside info are updated as well. This happens
    // even if no item has the old name, which migrateSensor relies on after removing the old
    // sensor.
    renameReferences(*this, info.getParent().storeItem(), tid, oldName, newName);
}

void plugInPredefinedChannels() {
    addSetupStep(SetupStage::PredefinedChannels, [](Setup& setup) {
        const Velmora5::Session store = setup.getSession();
        const uint16_t contentsTid = findInfoItemTid(store.root());
        Builder builder(Velmora5::getItemAt(store.root(), contentsTid, 0), setup.getDisplayType(),
                        &setup.getSetupCheck());
        const Setup::OpenMode mode = setup.getOpenMode();
        builder.hasScreenLabels = mode != Setup::OpenMode::NewFromDialog;
        // Any mode other than File counts as a new setup, including those not started from the
        // dialog.
        if (mode == Setup::OpenMode::File)
            builder.update();
        else
            builder.buildNewSetup();
    });
}
