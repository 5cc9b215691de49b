/*
 * Joins two lists into one column: the graphics come first, and the selectors follow. With 5
 * graphics, row 5 is the first selector. A change in either list is passed on as a change of the
 * whole, and the source objects of channels are cached until their items become invalid.
 */
#include "graphics/bitmaps/graphic_input_model.h"

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::GuardedPtr;
using quor::ModelIndex;

GraphicInputModel::GraphicInputModel(Setup& setup)
    : graphics(setup.part<GraphicModel>()),
      selectors(setup.part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::BitmapSelector)) {
    graphics.changed.connect(this, [this] { notifyChanged(); });
    selectors->changed.connect(this, &GraphicInputModel::refreshInputs);
}

GraphicInputModel::~GraphicInputModel() = default;

int GraphicInputModel::rowCount(const ModelIndex& parent) const {
    return parent.isNull() ? graphics.rowCount() + selectors->rowCount() : 0;
}

int GraphicInputModel::getFlags(const ModelIndex&) const {
    return quor::ModelFlag::ReadOnlyCell;
}

quor::String GraphicInputModel::getHeaderText(int, const ModelIndex&) const {
    return quor::translate("Graphic/Input");
}

GuardedPtr<GraphicSource> GraphicInputModel::sourceAt(int row) const {
    if (row < graphics.rowCount()) return graphics.sourceAt(row);
    const SetupChannel* const channel =
        selectors->matchingMember(selectors->getChannel(row - graphics.rowCount()));
    return channel ? sourceForItem(channel->item()) : nullptr;
}

GuardedPtr<GraphicSource> GraphicInputModel::sourceForItem(const quor::RCPtr<SetupItem>& item) const {
    if (!item || !item->isValid() || item->getTid() != TID_OUTPUT) return graphics.sourceForItem(item);
    // Creates an empty slot at the first request, which the next line fills. Later calls return
    // the same object, so sources can be compared by pointer, as `findBySource` does.
    std::unique_ptr<GraphicSourceInput>& source = inputSources[item.get()];
    if (!source) source = std::make_unique<GraphicSourceInput>(item);
    return source.get();
}

void GraphicInputModel::refreshInputs() {
    // Done before the signal, so that listeners find the cache without the sources of removed
    // channels.
    std::erase_if(inputSources, [](const auto& each) { return !each.first->isValid(); });
    notifyChanged();
}
