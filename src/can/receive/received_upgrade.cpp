/*
 * Brings a setup saved before version 2.4.14 into the present form: tables of texts get numbers
 * for the values they lack, and old notes are removed from references, ports and sources. The
 * steps change the setup in place, and the version that saved it decides whether they run at all.
 */
#include "can/receive/received_upgrade.h"

#include "can/receive/received_texts.h"
#include "framework/base/product.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/sensor_items.h"

using quor::RCPtr;

namespace {

void addNumbersToTexts(const Setup& setup) {
    for (const RCPtr<SetupItem>& channel : setup.getInfoItem()->getGroup(TID_OUTPUT)->items()) {
        const RCPtr<SetupItem> texts = channel->getReference(RID_SENSOR);
        // Texts that have replaced another conversion were written by the user.
        if (!texts || texts->getTid() != TID_BIT_STRING || channel->itemCount(TID_REF_TEMPLATE) != 0)
            continue;
        // Looks past the filters between channel and source, as the signal's layout is read from
        // the source.
        const RCPtr<SetupItem> source = InputModifierChain(channel, RID_INPUT).source();
        const bool isOfDatabase =
            source && source->getTid() == TID_SOURCE && source->hasValue(VID_IDENTIFIER);
        // Without a layout there is no length to tell which values the signal can have, so the
        // table stays as it is.
        const std::optional<CanDbcData> signal = isOfDatabase ? CanDbcData::read(source.get()) : std::nullopt;
        BitStringTable table;
        if (!signal || !table.load(texts.get()) || !table.matchOnValue) continue;
        // The channel's own sensor is the table of texts, so factor and offset come from the raw
        // companion's sensor. Without one, the texts show the raw value, with factor 1 and offset
        // 0.
        const RCPtr<SetupItem> number = getXref(*channel, RID_RAW_COMPANION);
        const RCPtr<SetupItem> scale = number ? number->getReference(RID_SENSOR) : nullptr;
        addNumbersToTexts(table, *signal, scale ? getSensorMultiplier(*scale) : 1,
                          scale ? getSensorOffset(*scale) : 0);
        // If channels share a table, the next one loads it with these numbers and adds just what
        // is still missing.
        table.save(texts.get());
    }
}

/// Removes notes that older versions kept in the references below an item.
void dropNotesOfReferences(SetupItem& item) {
    constexpr uint16_t notes[] = {VID_VARSTR, VID_DOUBLE,     VID_UNITS_OVERRIDE, VID_LONG_VARSTR,
                                  VID_FORMAT, VID_MULTIPLIER, VID_OFFSET};
    // Other items use the same value numbers for real data: a scalar, for example, has its
    // multiplier in VID_MULTIPLIER.
    if (item.getTid() == TID_REFERENCE)
        for (const uint16_t vid : notes)
            if (item.hasValue(vid)) item.deleteValue(vid);
    // The search goes on below references too, so a call for the root covers the whole tree.
    for (uint32_t index = 0; index < item.groupCount(); ++index)
        for (const RCPtr<SetupItem>& child : item.groupAt(index)->items()) dropNotesOfReferences(*child);
}

/// Removes notes that older versions kept in ports and sources.
void dropNotesOfPorts(const Setup& setup) {
    // Ends at the first port without a connection item.
    for (uint32_t port = 0; const RCPtr<SetupItem> connection = getConnectionItem(setup, port); ++port) {
        connection->deleteItems(TID_GROUP);
        const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
        for (uint32_t index = 0; equipment && index < equipment->itemCount(TID_SOURCE); ++index)
            equipment->itemAt(TID_SOURCE, index)->deleteValue(VID_LONG_VARSTR);
    }
}

} // namespace

void upgradeReceivedSignals(Setup& setup, const quor::FileVersion& savedBy) {
    constexpr quor::FileVersion firstWithNumbers{2, 4, 14};
    // A setup saved by 2.4.14 itself is left as it is.
    if (savedBy >= firstWithNumbers) return;
    addNumbersToTexts(setup);
    dropNotesOfReferences(*setup.getRoot());
    useNumbers(setup.getRoot());
    dropNotesOfPorts(setup);
    // Without the new version number, an upload would upgrade the setup again, and bring back deleted texts.
    setup.getInfoItem()->setString(VID_EDITOR_VERSION, quor::product::version);
}
