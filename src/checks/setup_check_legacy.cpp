/*
 * Rewrites the items of an older setup in place, provided that the model may repair. All changes
 * share one undo scope in Amend mode: former values are dropped first, then CAN sources without
 * outputs or with several readers are rearranged, and at last the outputs get separate fuel
 * sensors and stored formula scripts. Formulas that already have a stored script are skipped, so
 * that a repeated run leaves them alone.
 */
#include "checks/setup_check_legacy.h"

#include <set>

#include "checks/channel_graph.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "maths/math_errors.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// Adds a channel with the unchanged value of the source.
RCPtr<SetupItem> addOutputOfSource(const RCPtr<SetupItem>& source, const String& wanted, const char* suffix) {
    Setup& setup = source->getSetup();
    const String other = wanted + suffix;
    // The suffix is used only if an output already has the wanted name. For "Speed" and " CAN",
    // makeUniqueName then gets "Speed CAN" as the base name and "Speed CAN." as the prefix.
    const String name = isNameTaken(setup, TID_OUTPUT, wanted)
                            ? makeUniqueName(setup, TID_OUTPUT, {.prefix = other + ".", .baseName = other})
                            : wanted;
    const RCPtr<SetupItem> output = addChannel(setup, ChannelKind::Scalar, name);
    output->setReference(RID_INPUT, source);
    return output;
}

/// True if the channel is a text of an engine control unit. Such a channel must read the source directly.
bool needsRawSource(const UnifiedChannel* channel) {
    return channel && getReferenceTid(*channel->item(), RID_SENSOR) == TID_COMSTR;
}

// Decides by the number of readers: without any, the source gets an output; a single reader is
// left alone; readers from different families get one raw output between them and the source.
void upgradeCanSource(SetupCheckModel& model, const RCPtr<SetupItem>& source) {
    const String name = channelBaseName(*source);
    if (name.empty()) return; // references need a name
    std::vector<RCPtr<SetupItem>> readers = getConsumers(*source);
    if (readers.empty()) {
        const RCPtr<SetupItem> output = addOutputOfSource(source, name, " CAN");
        model.addInfo(
            translate("CAN Source '%0' has no outputs.  Added output '%1' for correct operation in %2.")
                .arg(name)
                .arg(output->getString(VID_NAME))
                .arg(quor::product::title),
            {});
    }
    // The list dates from before the output was added, so that a source without readers stops here
    // too.
    if (readers.size() < 2) return;

    // Texts of a control unit keep their direct link: they neither count as a family nor are
    // redirected below.
    std::erase_if(readers, [](const auto& reader) { return needsRawSource(unifiedChannelOfItem(reader)); });
    std::set<const UnifiedChannel*> families;
    for (const RCPtr<SetupItem>& reader : readers) families.insert(unifiedChannelOfItem(reader));
    // Readers of the same unified channel count once: three readers in one family need no raw
    // output, but two readers in two families do.
    if (families.size() < 2) return;
    const RCPtr<SetupItem> raw = addOutputOfSource(source, name, " Source");
    // The readers were collected before the raw output existed, so its own reference to the source
    // isn't turned onto itself. A reader may refer to the source by several numbers, so each
    // reference is compared.
    for (const RCPtr<SetupItem>& reader : readers)
        for (const uint16_t number : getReferenceNumbers(*reader))
            if (reader->getReference(number) == source) reader->setReference(number, raw);
    model.addInfo(translate("CAN raw source was used directly by multiple outputs.  Inserted raw output '%0' "
                            "for correct operation in %1.")
                      .arg(raw->getString(VID_NAME))
                      .arg(quor::product::title),
                  raw);
}

/// Returns the script of a formula; empty if the formula is incomplete.
String scriptOfFormula(const RCPtr<SetupItem>& sensor) {
    try {
        return loadMathFormula(sensor.get()).scriptTextFromTree();
    } catch (const qtr::MathVMException&) {
        // The empty script makes upgradeMathOutput leave this output unchanged.
        return {};
    }
}

void upgradeMathOutput(SetupCheckModel& model, const RCPtr<SetupItem>& output) {
    RCPtr<SetupItem> sensor = output->getReference(RID_SENSOR);
    if (!sensor || sensor->getTid() != TID_MATHS || !sensor->getString(VID_MATH_FUNCTION_SRC).empty()) return;
    const String script = scriptOfFormula(sensor);
    if (script.empty()) return;
    // The sensor is written to from here on, which must not alter other outputs that share it.
    // Incomplete formulas have returned earlier and keep their sensor.
    sensor = unshareSensor(*output);
    const String withNames = getMathScriptWithInputNames(sensor.get(), output.get());
    sensor->changeString(VID_LONG_VARSTR, withNames);
    sensor->changeString(VID_MATH_FUNCTION_SRC, script);
    if (withNames != script && !output->isPredefined())
        model.addInfo(translate("Math Output '%0': updated for interoperability with log analysis software.")
                          .arg(itemDisplayName(*output)),
                      {});
}

/// Removes values that are no longer used.
void dropFormerValues(Setup& setup) {
    // Outputs that are CAN transmit messages keep their rate.
    for (const RCPtr<SetupItem>& output : setup.getInfoItem()->getGroup(TID_OUTPUT)->items())
        if (!isCanTransmitMessage(output->storeItem())) output->deleteValue(VID_ABS_RATE);
    if (const RCPtr<SetupItem> units = setup.getInfoItem()->itemAt(TID_PDU_CONTROL, 0))
        for (const RCPtr<SetupItem>& unit : units->getGroup(TID_GROUP)->items()) unit->deleteItems(TID_GROUP);
}

/// Gives each fuel counter its own sensor. In older setups, all of them share one.
void separateFuelCounter(SetupItem& output) {
    const RCPtr<SetupItem> present = output.getReference(RID_SENSOR);
    if (present && present->getTid() == TID_FUEL) {
        present->deleteValue(VID_PREDEFINED);
        unshareSensor(output);
    } else if (const RCPtr<SetupItem> former =
                   output.findLocal<uint16_t>(TID_REF_TEMPLATE, VID_REF, TID_FUEL)) {
        const RCPtr<SetupItem> sensor = former->getReference(RID_SENSOR);
        // If this template is the sensor's only referrer, it stays, as the sensor would otherwise
        // lose its last link.
        if (sensor && sensor->getReferrers().size() > 1) former->remove();
    }
}

} // namespace

void SetupCheckLegacy::run() {
    if (!model.mayRepair()) return;
    Setup& setup = model.getSetup();
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend);
    dropFormerValues(setup);
    for (const RCPtr<SetupItem>& channel : getChannelItems(setup)) {
        const bool isSource = channel->getTid() != TID_OUTPUT && isCanItem(*channel);
        if (isSource && !channel->getBool(VID_HIDDEN, false)) upgradeCanSource(model, channel);
    }
    // This is looked up once before the loop because separateFuelCounter deletes the very mark
    // that is searched for. Asked again for each output, the answer could turn false after the
    // first fuel counter and leave the others sharing a sensor.
    const bool isFuelSensorPredefined =
        bool(setup.getInfoItem()->findLocal<uint8_t>(TID_FUEL, VID_PREDEFINED, 1));
    for (const RCPtr<SetupItem>& output : setup.getInfoItem()->getGroup(TID_OUTPUT)->items()) {
        if (isFuelSensorPredefined) separateFuelCounter(*output);
        if (!output->getBool(VID_HIDDEN, false)) upgradeMathOutput(model, output);
    }
}
