/*
 * Takes filters out of a conversion at two points. In the source, readers of an unsupported filter
 * are linked to the filter's own input before it is deleted. In the target, stages without any
 * reference left are deleted. Both steps find readers by searching the store for references.
 */
#include "checks/conversion/filter_conversion.h"

#include <utility>

#include "checks/conversion/conversion_context.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/channel_items.h"
#include "setup/store/ids.h"

using Item = SetupItemAdaptor;

namespace {

bool isUnknownFilter(const ConversionContext& context, const Item& channel) {
    return channel.getValueOr<ModifierKind>(VID_NJ_MOD_TYPE, ModifierKind::None) == ModifierKind::Filter &&
           channel.getBool(VID_AUTO, false) &&
           !context.targetType.supportsSensor(channel.getReference(RID_SENSOR).getTid());
}

} // namespace

void bypassUnknownFilters(const ConversionContext& context) {
    std::vector<Item> filters;
    for (const Item channel : context.source.childRange(TID_OUTPUT))
        if (isUnknownFilter(context, channel)) filters.push_back(channel);
    quor::StringList owners;
    for (Item& filter : filters) {
        for (const Item& reference : findReferencesInStore(filter)) {
            const Item user = reference.getParent();
            const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
            const quor::String name = user.getString(VID_NAME);
            // Another filter that has to go isn't an owner: its own readers are found when its
            // turn comes.
            const bool isOwner = user.getTid() != TID_XREF && !isUnknownFilter(context, user) &&
                                 user.getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_HIDDEN;
            if (isOwner && std::ranges::count(owners, name) == 0) owners.push_back(name);
            // The reader takes over the filter's input under its old reference number. This also
            // resolves chains of unknown filters, in whichever order they are handled.
            context.copyReference(filter, RID_INPUT, user, number);
        }
        filter.remove();
    }
    if (!owners.empty())
        context.reportLostWork(quor::translate("Filters can't be converted: %0").arg(listOfNames(owners)));
}

void removeUnreadStages(const ConversionContext& context) {
    std::vector<Item> unread;
    // Removing a stage can leave the one before it without readers, so this repeats until a search
    // finds none. The first pass just collects.
    do {
        for (Item& stage : std::exchange(unread, {})) {
            Item sensor = stage.getReference(RID_SENSOR);
            // This has to precede the removal of the stage, whose own reference is the one
            // counted. A sensor with further references stays.
            if (sensor.getBool(VID_AUTO, false) && findReferencesInStore(sensor).size() == 1) sensor.remove();
            stage.remove();
        }
        for (const Item channel : context.target.childRange(TID_OUTPUT))
            if (channel.hasValue(VID_NJ_MOD_TYPE) && findReferencesInStore(channel).empty())
                unread.push_back(channel);
    } while (!unread.empty());
}
