
/*
 * Prepares the CAN items of an export so that they stand on their own. insertCanMasks gives
 * sources a mask made from their layout, and resolveCrcs copies the values of CRC presets into the
 * signals that use them and then removes the presets. Both change the exported store, while the
 * validity of the CRCs is checked on the setup itself.
 */
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/can_transmit_signal.h"
#include "exchange/export/export_steps.h"
#include "exchange/export/stored_references.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/channel_limits.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/store/ids.h"

using quor::translate;

namespace {

// Throws at the first signal whose CRC isn't valid, which ends the export.
void requireSoundCrcs(const CanTransmitMsg& message) {
    for (const CanTransmitSignal& signal : message.signals())
        if (!signal.isCrcValid())
            throw quor::Exception(translate("CAN Transmit %0: the CRC '%1' is not valid.")
                                      .arg(message.name())
                                      .arg(signal.dbcIdentifier()));
}

void takeOverCrcPreset(SetupItemAdaptor signal) {
    const SetupItemAdaptor preset = signal.getReference(RID_SENSOR);
    if (preset.getTid() != TID_CRC_PRESET) return;
    if (signal.getBool(VID_CRC_USE_PRESET_RANGES, true)) {
        for (const uint16_t vid : {VID_CRC_POLY_64, VID_CRC_INIT_64, VID_CRC_XOROUT_64, VID_CRC_REFIN,
                                   VID_CRC_REFOUT, VID_CRC_PAD}) {
            // The signal's own value goes first, so that it can't survive where the preset has
            // none.
            signal.deleteValue(vid);
            VM5_copyValue(vid, preset.storeItem(), signal.storeItem());
        }
        // The ranges are replaced as a whole: a signal with three ranges and a preset with two
        // ends up with two.
        signal.setItemCount(TID_CRC_RANGE, 0);
        for (const SetupItemAdaptor& range : preset.childRange(TID_CRC_RANGE))
            VM5_copyItem(range.storeItem(), signal.storeItem());
    }
    // Also done if the signal keeps its own values, as the preset it refers to is about to be
    // deleted.
    signal.removeReference(RID_SENSOR);
    signal.deleteValue(VID_CRC_USE_PRESET_RANGES);
}

} // namespace

void insertCanMasks(SetupExport& work) {
    for (const uint16_t tid : loggerTids)
        for (const SetupItemAdaptor& equipment : SetupItemAdaptor(work.store.root()).childRange(tid))
            for (SetupItemAdaptor source : equipment.childRange(TID_SOURCE)) {
                source.deleteValue(VID_IDENTIFIER); // only imports need the name in the DBC file
                // Old sources already have a mask, and protected sources must not reveal their layout.
                if (!source.hasValue(VID_CAN_DBC_DATA_TYPE)) continue;
                // A source whose layout can't be read gets no mask, but doesn't stop the export.
                if (const std::optional<CanDbcData> layout = CanDbcData::read(source))
                    layout->insertCompatibleCanMask(source);
            }
}

void resolveCrcs(SetupExport& work) {
    // Disabled messages may have an invalid CRC without stopping the export.
    for (const CanTransmitMsg& message : CanTransmitMsg::listAll(work.setup))
        if (message.isEnabled()) requireSoundCrcs(message);
    for (const SetupItemAdaptor& channel : work.contents.childRange(TID_OUTPUT))
        for (const SetupItemAdaptor& signal : channel.childRange(TID_SIGNAL)) takeOverCrcPreset(signal);
    // Has to be the last step, as the signals read their presets until then.
    work.contents.setItemCount(TID_CRC_PRESET, 0);
}
