/*
 * Finds out whether a value has no units but a display name, and has the limits that are compared
 * with it drop their noted units when that name changes. Both follow references between channels,
 * their companions and the numbers behind texts.
 */
#include "setup/channels/display_names.h"

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/store/ids.h"

bool isOnlyNamed(quor::RCPtr<SetupItem> value) {
    constexpr int mostChannels = 64; // they may lead in a circle
    for (int count = 0; value && count < mostChannels; ++count) {
        const quor::RCPtr<SetupItem> own = primaryChannelItem(value);
        // For a companion, the sensor units of its channel decide. Any other value leads on to its
        // input, as long as it passes units through.
        const UnifiedChannel* const family = own == value ? nullptr : unifiedChannelOfItem(own);
        if (family) return family->sensorUnits().isEmpty();
        if (!isUnitsTransparent(*value)) return false;
        value = value->getReference(RID_INPUT);
    }
    return false;
}

void renameLimits(SetupItem& channel) {
    // A check names them again.
    const auto forget = [](const quor::RCPtr<SetupItem>& reference) { tellUnitsOfNumbers(*reference, {}); };
    const quor::RCPtr<SetupItem> shown = getXref(channel, RID_UNITS_COMPANION);
    forEachReading(shown ? shown : quor::RCPtr<SetupItem>(&channel), [&](const auto& reference) {
        forget(reference);
        forEachBehindText(*reference, forget);
    });
}

void forEachBehindText(const SetupItem& reference,
                       const std::function<void(const quor::RCPtr<SetupItem>& behind)>& visit) {
    const quor::RCPtr<SetupItem> number = reference.getParent();
    // Only the raw companion of a channel is a number behind texts. If it has input units, its
    // readers are left out.
    if (getXref(*ownerOfCompanion(number), RID_RAW_COMPANION) != number || !getInputUnits(*number).isEmpty())
        return;
    forEachReading(number, visit);
}
