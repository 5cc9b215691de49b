/*
 * Builds the rows through which a gauge's values are shown and edited. A row is made of a getter,
 * a policy and, unless it is read-only, a setter. These are called after the method that added the
 * row has returned, so what they refer to must still exist by then. Conditions and computed limits
 * are wrapped in a check of validity, so that they also have an answer for a gauge that was
 * removed. Rows for features that the display type can't offer are left out from the start.
 */
#include "gauges/gauge_properties.h"

#include <algorithm>
#include <cmath>

#include "gauges/gauge_colour_controller.h"
#include "gauges/gauge_gradient_items.h"
#include "graphics/colours/colour_gradient_with_preview.h"
#include "graphics/colours/colour_map_property.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/pickers/channel_filter_property.h"
#include "setup/pickers/input_channel_property.h"

using quor::Property;
using quor::YesNoDefault;

std::function<bool()> GaugeProperties::validity() const {
    return [owner = quor::GuardedPtr<Gauge>(&gauge)] { return owner && owner->isValid(); };
}

// Validity is asked first, so the condition may use the gauge through a plain pointer.
std::function<bool()> GaugeProperties::when(std::function<bool()> condition) const {
    return [isValid = validity(), condition = std::move(condition)] { return isValid() && condition(); };
}

Property& GaugeProperties::addInput(const Key& key, uint16_t reference, ChannelFilterWord filter) {
    using Input = InputChannelPolicy::Value;
    const auto get = [owner = &gauge, reference] {
        SetupChannel* const channel = owner->inputChannel(reference);
        return channel ? Input(channel) : Input::ofReference(owner->item(), reference);
    };
    const auto put = [owner = &gauge, reference](const Input& channel) {
        if (reference == owner->mainInput())
            owner->setInputChannel(channel.get());
        else
            owner->setInput(reference, channel.get());
    };
    return add(key, get, put, InputChannelPolicy(gauge.getSetup(), filter));
}

quor::RealPropertyPolicy GaugeProperties::number(uint16_t reference) const {
    quor::RealPropertyPolicy policy;
    policy.kind = limitKindGetter(gauge.item(), reference);
    return policy;
}

// Adds a number that is only tried out: the setter stores it in the caller's variable and
// invalidates the gauge, but writes nothing to the setup. The row keeps a reference to the
// variable, which must live as long as the row.
Property& GaugeProperties::addPreview(const Key& key, double& value, uint16_t reference,
                                      std::function<qwx::BuddyTraits()> limits) {
    quor::RealPropertyPolicy policy = number(reference);
    policy.allowsEmpty = true;
    if (limits) {
        policy.buddyTraits = [isValid = validity(), limits = std::move(limits)] {
            return isValid() ? limits() : qwx::BuddyTraits();
        };
    }
    const auto put = [&value, owner = &gauge](double tried) {
        value = tried;
        owner->invalidate();
    };
    const auto get = [&value] { return value; };
    const auto shownAs = [owner = &gauge, reference] {
        const quor::RCPtr<SetupItem> channel = InputModifierChain(owner->item(), reference).source();
        return std::pair(quor::GuardedPtr(unifiedChannelOfItem(channel)), limitKind(channel).unit);
    };
    // Keeps the tried value at the same quantity when its channel changes its unit. While the unit
    // is empty, this returns early and `former` stays, so a change from metres over empty to feet
    // still converts from metres to feet. A different channel replaces `former` but leaves the
    // number as it is.
    const auto follow = [=, former = shownAs()]() mutable {
        const auto now = shownAs();
        if (now == former || (now.first == former.first && now.second.isEmpty())) return;
        const auto [channel, unit] = std::exchange(former, now);
        if (!channel || channel != now.first) return;
        if (const auto scaling = findUnitsConversion(channel->getSetup(), unit, now.second))
            put(convertLimit(get(), *scaling));
    };
    followers.emplace_back(follow);
    return add(key, get, put, std::move(policy));
}

Property& GaugeProperties::addGradient(const Key& key, ColourGradientWithPreview& field) {
    // The fill type is captured when the row is added, so later choices are passed on with that
    // type.
    const auto put = [&field, owner = &gauge, type = field.gradient.fillType](const ColourGradient& chosen) {
        setGaugeGradient(*owner, field.gradient, type, chosen);
    };
    ColourMapPropertyPolicy policy(gauge.getSetup(), &field);
    policy.kind = limitKindGetter(gauge.item(), RID_CHANNEL);
    return add(key, [&field] { return field.gradient; }, put, std::move(policy));
}

Property& GaugeProperties::addColourMap(const Key& key, GaugeColourMap& map) {
    const auto put = [&map, owner = &gauge](const ColourGradient& chosen) {
        const GaugeChangeScope change(*owner);
        map.setValue(chosen);
    };
    ColourMapPropertyPolicy policy(gauge.getSetup(), &gauge);
    policy.kind = limitKindGetter(gauge.item(), RID_CHANNEL);
    return add(key, [&map] { return map.value(); }, put, std::move(policy));
}

// The getter holds its own copy of the text, because the row outlives the argument.
Property& GaugeProperties::addInfoText(const Key& key, const quor::String& text) {
    return add(key, [text] { return text; }, nullptr, quor::InfoTextPolicy());
}

void GaugeProperties::addNames() {
    if (gauge.isUserNamed()) {
        add("gauge/name", &Gauge::name, &Gauge::setName, quor::StringPropertyPolicy());
    } else {
        add("gauge/name", &Gauge::name, nullptr, quor::ReadOnlyStringPolicy());
        add("gauge/displayName", &Gauge::displayName, &Gauge::setDisplayName, quor::StringPropertyPolicy());
    }
}

void GaugeProperties::addPosition() {
    Gauge* const owner = &gauge;
    // An entered position becomes a relative move: with the left edge at 40, entering 55 calls
    // `moveBy` with 15 and 0.
    add(
        "gauge/left", [owner] { return int16_t(owner->position().x); },
        [owner](int16_t left) { owner->moveBy({left - owner->position().x, 0}); }, quor::SignedIntPolicy());
    add(
        "gauge/top", [owner] { return int16_t(owner->position().y); },
        [owner](int16_t top) { owner->moveBy({0, top - owner->position().y}); }, quor::SignedIntPolicy());
}

Property& GaugeProperties::whereResizable(Property& row) const {
    row.setEnabledWhen(when([owner = &gauge] { return owner->isResizable(); }));
    return row;
}

Property& GaugeProperties::addWidth() {
    const auto get = [owner = &gauge] { return int16_t(owner->size().x); };
    const auto put = [owner = &gauge](int16_t width) { owner->setWidth(width); };
    return whereResizable(add("gauge/width", get, put, quor::SignedIntPolicy()));
}

Property& GaugeProperties::addHeight() {
    const auto get = [owner = &gauge] { return int16_t(owner->size().y); };
    const auto put = [owner = &gauge](int16_t height) { owner->setHeight(height); };
    return whereResizable(add("gauge/height", get, put, quor::SignedIntPolicy()));
}

void GaugeProperties::addSize() {
    addWidth();
    addHeight();
}

void GaugeProperties::addVisibility() {
    if (!gauge.displayType().gaugeVisibilityInput.canBeAvailable()) return;
    addInput("gauge/visibilityInput", RID_VISIBILITY_INPUT);
    add("gauge/visibilityDefault", &Gauge::isVisible, &Gauge::setVisible, quor::BoolPropertyPolicy());
}

void GaugeProperties::addInputFilter(const Key& key, const quor::RCPtr<SetupItem>& holder,
                                     uint16_t reference) {
    if (!gauge.displayType().hasGaugeInputFilter) return;
    // The chain is built anew at each call, so the setter starts from the item's present state.
    // The captured `holder` keeps that item alive.
    const auto get = [holder, reference] { return InputModifierChain(holder, reference); };
    const auto put = [get, owner = &gauge](const InputModifierChain& other) {
        const GaugeChangeScope change(*owner);
        get().copyFiltersFrom(other);
    };
    add(key, get, put, ChannelFilterPropertyPolicy());
}

void GaugeProperties::addAntiAliasing() {
    if (!gauge.displayType().antiAliasingOptions.canBeAvailable()) return;
    const auto get = [owner = &gauge] {
        // An empty optional stands for the default, which is distinct from an explicit no. The
        // setter maps the three answers back in the same way.
        const std::optional<bool> isEnabled = owner->antiAliasing();
        return !isEnabled ? YesNoDefault::Default : *isEnabled ? YesNoDefault::Yes : YesNoDefault::No;
    };
    const auto put = [owner = &gauge](YesNoDefault answer) {
        owner->setAntiAliasing(answer == YesNoDefault::Default ? std::nullopt
                                                               : std::optional(answer == YesNoDefault::Yes));
    };
    add("gauge/enableAA", get, put, quor::EnumPolicy(YesNoDefault::Default));
}

void GaugeProperties::addColourController() {
    if (gauge.hasColourController()) gauge.colourController().defineProperties(*this);
}

// Orders the ends, so a scale may run downwards, and takes as step about a thousandth of the
// range, as a power of ten. From 0 to 250, the logarithm 2.4 is rounded to 2 and the step is 10^(2
// - 3) = 0.1. From 0 to 500 it is 1. For equal ends the logarithm is minus infinity and the step
// is 0.
qwx::BuddyTraits scaleBuddyTraits(double start, double end) {
    const auto [minimum, maximum] = std::minmax(start, end);
    return {minimum, maximum, std::pow(10, std::round(std::log10(maximum - minimum)) - 3)};
}

// With base 10, increment 5 and 4 lights, the range is 10 to 30 and the step 0.05. With base 100,
// increment -10 and 5 lights, the ends come out as 100 and 50 and must be swapped, and the step is
// 0.1.
qwx::BuddyTraits lightsBuddyTraits(double base, double increment, int lightCount) {
    qwx::BuddyTraits traits{base, base + lightCount * increment, std::abs(increment) / 100};
    if (increment < 0) std::swap(traits.minimum, traits.maximum);
    return traits;
}
