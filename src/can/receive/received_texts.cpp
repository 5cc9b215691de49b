#include "can/receive/received_texts.h"

#include <algorithm>
#include <unordered_set>

#include "framework/base/numbers.h"
#include "framework/services/file_version.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/sensor_items.h"

using quor::RCPtr;

void addNumbersToTexts(BitStringTable& table, const CanDbcData& signal, double factor, double offset) {
    if (signal.length < 2) return;
    constexpr int mostBits = 8; // larger numbers would fill the display
    const int64_t count = int64_t(1) << std::min<int>(signal.length, mostBits);
    const int64_t first = signal.dataType == CanDataType::Signed ? -count / 2 : 0;
    std::unordered_set<uint64_t> known;
    for (const BitStringEntry& entry : table.items) known.insert(entry.mask);
    for (int64_t value = first; value < first + count; ++value)
        if (!known.contains(uint64_t(value)))
            table.items.push_back({uint16_t(table.items.size()), uint64_t(value),
                                   quor::formatDouble(double(value) * factor + offset)});
}

void addNumbersToFormerTexts(Setup& setup) {
    constexpr quor::FileVersion firstWithNumbers{2, 4, 14};
    if (setup.getEditorVersion() >= firstWithNumbers) return;
    for (const RCPtr<SetupItem>& channel : setup.getInfoItem()->getGroup(TID_OUTPUT)->items()) {
        const RCPtr<SetupItem> texts = channel->getReference(RID_SENSOR);
        // Who has chosen texts in the place of another conversion has written them himself.
        if (!texts || texts->getTid() != TID_BIT_STRING || channel->itemCount(TID_REF_TEMPLATE) != 0)
            continue;
        const RCPtr<SetupItem> source = InputModifierChain(channel, RID_INPUT).source();
        const bool isOfDatabase =
            source && source->getTid() == TID_SOURCE && source->hasValue(VID_IDENTIFIER);
        const std::optional<CanDbcData> signal = isOfDatabase ? CanDbcData::read(source.get()) : std::nullopt;
        BitStringTable table;
        if (!signal || !table.load(texts.get()) || !table.matchOnValue) continue;
        const RCPtr<SetupItem> number = getXref(*channel, RID_RAW_COMPANION);
        const RCPtr<SetupItem> scale = number ? number->getReference(RID_SENSOR) : nullptr;
        addNumbersToTexts(table, *signal, scale ? getSensorMultiplier(*scale) : 1,
                          scale ? getSensorOffset(*scale) : 0);
        table.save(texts.get());
    }
}
