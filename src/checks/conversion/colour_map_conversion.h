#pragma once

#include <unordered_map>

#include "checks/conversion/conversion_context.h"

/// Keeps the colours of warning gauges if the target display doesn't support function tables for them. Each
/// gauge gets a hidden channel with a colour gradient.
class ColourMapConversion {
  public:
    using Item = SetupItemAdaptor;

    explicit ColourMapConversion(const ConversionContext& context) : context(context) {}

    /// Remembers the gauges that get their colour from this channel. True if only these gauges use the
    /// channel.
    bool collectGauges(const Item& channel);
    /// Converts the colours of a gauge. Does nothing if the gauge wasn't remembered.
    void convert(const Item& gauge, const Item& copy) const;

  private:
    Item findOrCreateGradient(const Item& table) const;
    Item createModifier(const Item& gauge, const Item& preset) const;
    Item findInTarget(const Item& input) const;

    const ConversionContext& context;
    std::unordered_map<Velmora5::ItemHandle, Item> channelsByGauge;
};
