#pragma once

#include <unordered_map>

#include "checks/conversion/conversion_context.h"

/// Keeps the colours of warning gauges if the target display doesn't support function tables for them. The
/// table is converted to a shared colour gradient, and each gauge gets a hidden channel that applies it.
class ColourMapConversion {
  public:
    using Item = SetupItemAdaptor;

    explicit ColourMapConversion(const ConversionContext& context) : context(context) {}

    /// Remembers the gauges that get their colour from this channel, which can't be converted. True if there
    /// are any, and nothing else uses the channel.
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
