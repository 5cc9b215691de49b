#pragma once

#include <functional>

#include "gauges/gauge.h"
#include "gauges/gauge_property_table.h"
#include "setup/channels/channel_flags.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

class ColourGradientWithPreview;
class GaugeColourMap;

/// Fills the property set of a gauge, in the order in which the user sees the rows. The rows expire with the
/// gauge, so their functions may capture `this`.
///
///     void ShapeGauge::defineProperties(GaugeProperties& rows) {
///         Gauge::defineProperties(rows);
///         rows.addSize();
///         rows.add("gauge/fillColour", fillColour).setEnabledWhen(rows.when([this] { return isPlain(); }));
///         rows.add({"gauge/Shape/shape", GaugeCategory::Design}, &ShapeGauge::shape, &ShapeGauge::setShape,
///                  shapeChoices());
///         rows.addColourController();
///     }
class GaugeProperties {
  public:
    /// The PropInfo of a row: see `gaugeProperty`.
    struct Key {
        Key(const char* sharedKey) : info(gaugeProperty(sharedKey)) {}
        Key(std::string_view ownKey, GaugeCategory category, int options = 0)
            : info(gaugeProperty(ownKey, category, options)) {}
        Key(std::shared_ptr<const PropInfo> info) : info(std::move(info)) {}

        std::shared_ptr<const PropInfo> info;
    };

    GaugeProperties(Gauge& gauge, Properties& set) : gauge(gauge), rows(set) {}

    Properties& set() const { return rows; }

    /// Adds a row with two functions: members of the gauge's class, or callables. If `put` is null, the row
    /// is read-only.
    template <class Getter, class Setter, class Policy>
    quor::Property& add(const Key& key, Getter get, Setter put, Policy policy) {
        auto accessor = quor::functionAccessor(bound(get), bound(put));
        accessor.isAlive = validity();
        return *rows.addAccessorProperty(std::move(accessor), std::move(policy), key.info);
    }
    /// Adds a row for a value of the gauge. Edits go through `Gauge::setValue`.
    template <uint16_t vid, class Value, class Stored, class Policy>
    quor::Property& add(const Key& key, VidProperty<vid, Value, Stored>& field, Policy policy) {
        return add(
            key, [&field] { return field.value(); },
            [&field, owner = &gauge](const Value& value) { owner->setValue(field, value); },
            std::move(policy));
    }
    /// Adds a row with the usual editor for the type of the value.
    template <uint16_t vid, class Value, class Stored>
    quor::Property& add(const Key& key, VidProperty<vid, Value, Stored>& field) {
        if constexpr (std::is_same_v<Value, quor::ColourRgba>)
            return add(key, field, quor::ColourPropertyPolicy([&field] { return field.defaultValue(); }));
        else
            return add(key, field, usualPolicy<Value>());
    }

    /// Returns a condition for `setEnabledWhen` and `setVisibleWhen` that is false once the gauge is gone.
    std::function<bool()> when(std::function<bool()> condition) const;

    quor::RealPropertyPolicy number(uint16_t reference) const;

    /// Adds a row for the channel of an input.
    quor::Property& addInput(const Key& key, uint16_t reference,
                             ChannelFilterWord filter = ChannelFlag::Numeric);
    /// Adds a row for a preview value, with which the user can try the gauge. No setup stores the value.
    quor::Property& addPreview(const Key& key, double& value, uint16_t reference,
                               std::function<qwx::BuddyTraits()> limits = {});
    /// Returns the functions that convert preview values when a channel's unit changes.
    const std::vector<std::function<void()>>& unitFollowers() const { return followers; }
    /// Adds a row for the fill or the background gradient, which is stored below the gauge's item.
    quor::Property& addGradient(const Key& key, ColourGradientWithPreview& field);
    quor::Property& addColourMap(const Key& key, GaugeColourMap& map);
    quor::Property& addInfoText(const Key& key, const quor::String& text);

    void addNames();
    void addPosition();
    quor::Property& addWidth();
    quor::Property& addHeight();
    void addSize();

    // These functions add nothing if the display doesn't support the property.

    void addVisibility();
    /// Adds the filters of the main input.
    void addInputFilter() { addInputFilter("gauge/inputFilter", gauge.item(), gauge.mainInput()); }
    /// Adds the filters of an input. `holder` is the gauge's item or one below it.
    void addInputFilter(const Key& key, const quor::RCPtr<SetupItem>& holder, uint16_t reference);
    void addAntiAliasing();
    /// Adds the colour source and the four warnings.
    void addColourController();

  private:
    std::function<bool()> validity() const;
    quor::Property& whereResizable(quor::Property& row) const;

    template <class Function>
    static Function bound(Function function) {
        return function;
    }
    template <class Type, class Signature>
    auto bound(Signature Type::* member) const {
        return [object = static_cast<Type*>(&gauge), member](const auto&... value) {
            return std::invoke(member, object, value...);
        };
    }

    template <class Value>
    static auto usualPolicy() {
        if constexpr (std::is_same_v<Value, bool>)
            return quor::BoolPropertyPolicy();
        else if constexpr (std::is_same_v<Value, quor::String>)
            return quor::StringPropertyPolicy();
        else if constexpr (std::is_same_v<Value, double>)
            return quor::RealPropertyPolicy();
        else
            return quor::BoundedIntPolicy::fullRange<Value>();
    }

    Gauge& gauge;
    Properties& rows;
    std::vector<std::function<void()>> followers;
};

/// Returns how the user drags a preview value from one end of this scale to the other.
qwx::BuddyTraits scaleBuddyTraits(double start, double end);
/// Returns the same for a row of lights.
qwx::BuddyTraits lightsBuddyTraits(double base, double increment, int lightCount);
