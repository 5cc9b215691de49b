#include "sim/packages/model_rx_importer.h"

#include "framework/base/can_id.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"

using quor::String;

namespace JwModelPackageLocal {

ModelRxImporter::ModelRxImporter(Setup& setup, const Databases& databases, Diagnostics& diagnostics)
    : ImportCan(modelCanPort,
                UserTask(nullptr, quor::translate("Import JWX Model"), setup.shared_from_this()),
                [](const ResolveDuplicateOptions&) {
                    return ResolveDuplicateResult{.choice = ItemConflictChoice::Cancel, .applyToAll = true};
                }),
      databases(databases),
      diagnostics(diagnostics) {}

void ModelRxImporter::importDefinitions() {
    for (const sdb::Message* const frame : framesOf(databases)) {
        for (const sdb::Signal& signal : frame->signals) {
            if (const Item source = findSource(signal.properties.name))
                replaceSignal(source, signal);
            else
                importSignal(signal, frame->canId(), signal.properties.name);
        }
    }
}

void ModelRxImporter::replaceSignal(const Item& source, const sdb::Signal& signal) {
    const String name = signal.properties.name;
    const String numberName = name + ChannelSuffix::value;
    const Item channel = primaryChannelItem(takeOutput(name));
    const Item number = takeOutput(numberName);
    for (const Item& replaced : {channel, source})
        if (replaced) choices->note(name, replaced);
    replaceSource(source, signal);
    // Sensors are found by their names too: the old ones go before the new ones come.
    for (const Item& old : {channel, number}) {
        if (!old) continue;
        for (const uint16_t input : getReferenceNumbers(*old)) removeStages(*old, input);
        removeOwnSensor(*old);
    }
    createChannels(source, name, signal);
    if (channel) replaceChannel(channel, name);
    if (number) replaceChannel(number, numberName);
}

void ModelRxImporter::replaceSource(const Item& source, const sdb::Signal& signal) {
    const String name = signal.properties.name;
    sourcesByName.erase(name);
    const Item made = createCanSource(name, signal, signal.message.canId());
    if (!made)
        diagnostics.require(
            false,
            "Cannot create replacement receive source '%0' for %1. Check for conflicting channel names and "
            "obtain a compatible model package. The installation will be rolled back.",
            name, describeFrame(signal.message));
    source->deleteValuesExcept({});
    source->copyValuesFrom(*made);
    made->remove();
    sourcesByName[name] = source;
    portIndex->update(source);
}

ImportCan::Item ModelRxImporter::takeOutput(const String& name) {
    const auto taken = outputsByName.extract(name);
    return taken && taken.mapped()->isValid() ? taken.mapped() : nullptr;
}

void ModelRxImporter::replaceChannel(const Item& channel, const String& name) {
    const Item made = takeOutput(name);
    if (!made) return removeChannelItem(*channel);

    // A companion in other units has the signal's name, and the channel another one.
    const String ownName = channel->getString(VID_NAME);
    const Item inOtherUnits = getXref(*channel, RID_UNITS_COMPANION);
    const Item reverted = getXref(*channel, RID_REVERT_COMPANION);
    channel->clear();
    channel->copyFrom(*made);
    made->remove();
    putInPlaceOf(made, channel);
    channel->setString(VID_NAME, ownName);
    if (inOtherUnits) setXref(*channel, RID_UNITS_COMPANION, VID_NAME, *inOtherUnits);
    if (reverted) setXref(*channel, RID_REVERT_COMPANION, VID_NAME, *reverted);
    outputsByName[name] = channel;
}

} // namespace JwModelPackageLocal
