/*
 * Connects a property whose value is a channel with the references in a setup, with names in files
 * and with a picker. The two accessors at the end read and write the stored item, while the policy
 * turns a name into a channel and builds the editor. A value holds a channel, the description of a
 * missing one, or neither, and the picker is given both parts so that it can tell these apart.
 */
#include "setup/pickers/input_channel_property.h"

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/properties/editor_binding.h"

InputChannel InputChannel::ofReference(const quor::RCPtr<SetupItem>& owner, uint16_t number) {
    // A reader that has been removed counts as having no input, not a lost one.
    if (!owner || !owner->isValid()) return {};
    if (std::optional<LostChannel> lost = findLostChannel(*owner, number)) {
        if (lost->name.empty()) return {}; // there are filters, but no input
        return {nullptr, std::move(lost)};
    }
    // The chain is followed to its source, so the value is the channel itself and not a filter
    // between it and the reader.
    return channelOfItem(InputModifierChain(owner, number).source());
}

InputChannelPolicy::InputChannelPolicy(Setup& setup, ChannelFilterWord filter, Channel* owner)
    : channels(&setup.part<UnifiedChannelModel>()), filter(filter), owner(owner) {}

// An unknown name gives an optional that holds an empty value, not nullopt. serialize() relies on
// this when it dereferences the result.
std::optional<InputChannelPolicy::Value> InputChannelPolicy::fromText(const quor::String& name) const {
    UnifiedChannel* const channel = channels ? channels->findChannel(name, filter) : nullptr;
    if (channel) return channel->firstMatching(filter);
    // Files may name a companion of a channel.
    SetupChannel* const member =
        channels ? channels->channelOfItem(channels->getSetup().findChannelItem(name)) : nullptr;
    // An ordinary channel found here may be one that the filter turned down above, so only
    // companions are accepted.
    return member && member->isCompanion() ? member : nullptr;
}

void InputChannelPolicy::serialize(quor::Property& property, quor::Archive& archive) const {
    quor::String name;
    // The check comes before the base class loads the value, so a throw leaves the property as it
    // was. An empty name passes, as it stands for no channel.
    if (archive.isLoading() && archive.serializeAttribute("value", name) && !name.empty() && !*fromText(name))
        throw quor::Exception(quor::translate("%0 stays as it is: this setup has no channel \"%1\" for it.")
                                  .arg(property.getLabel())
                                  .arg(name));
    PropertyPolicy::serialize(property, archive);
}

wxWindow* InputChannelPolicy::createEditor(quor::TypedProperty<Value>& property,
                                           const quor::PropertyEditorContext& context, long style) const {
    if (!channels) return nullptr;
    auto* const picker =
        quor::takeEditor<ChannelPicker>(context, offersNone ? 0 : ChannelPicker::WithoutNone, style);
    picker->setExcludedChannel(owner.get());
    const auto offered = channels->getChannelFilterModel(filter);
    picker->setModel(offered);
    quor::bindEditor(
        property, picker, picker->channelChanged,
        [&property, picker] {
            const Value shown = property.getValue();
            picker->setChannel(shown.get(), shown.lost);
        },
        [&property, word = filter](UnifiedChannel* chosen) {
            // Choosing the same channel again keeps the value, which may be another member.
            const Value current = property.getValue();
            // A missing channel or a mixed selection counts as not shown, so any choice is then
            // assigned. For example, choosing "none" while the input is lost compares null with
            // null, and without the test of `lost` the lost input would stay.
            const bool isShown = property.hasCommonValue() && !current.lost &&
                                 (current ? current->unifiedChannel() : nullptr) == chosen;
            if (!isShown) property.assignValue(chosen ? chosen->firstMatching(word) : nullptr);
        });
    // Updates the picker when the channel is removed or restored.
    quor::tieOf(picker)->connect(offered->changed, [&property, picker, self = quor::Guard(&property)] {
        // The connection belongs to the picker, which may outlive the property, so the guard must
        // be tested before the property is touched.
        if (!self.isAlive() || property.isExpired() || !property.hasCommonValue()) return;
        const Value now = property.getValue();
        // The channel is null both for a missing input and for none, so the missing state has to
        // be compared as well.
        if (picker->channel() != (now ? now->unifiedChannel() : nullptr) ||
            picker->showsMissingChannel() != now.lost.has_value())
            property.notifyValueChanged();
    });
    return picker;
}

quor::PropertyAccessor<InputChannelPolicy::Value> referenceAccessor(const quor::RCPtr<SetupItem>& item,
                                                                    uint16_t number) {
    return {[item, number] { return InputChannel::ofReference(item, number); },
            [item, number](const InputChannelPolicy::Value& channel) {
                item->setReference(number, channel ? channel->item() : nullptr);
            },
            [item] { return item->isValid(); }};
}

quor::PropertyAccessor<InputChannelPolicy::Value> channelAccessor(quor::RCPtr<SetupItem>& variable) {
    return quor::functionAccessor(
        [&variable] { return InputChannelPolicy::Value(variable ? channelOfItem(variable) : nullptr); },
        [&variable](const InputChannelPolicy::Value& channel) {
            variable = channel ? channel->item() : nullptr;
        });
}

template class quor::Property2<InputChannelPolicy::Value, InputChannelPolicy>;
