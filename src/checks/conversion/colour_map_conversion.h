#pragma once

#include <unordered_map>

#include "checks/conversion/conversion_context.h"

/// Keeps the colours of warning gauges that got them from a function table, on a display without such tables:
/// the table becomes a shared colour gradient, and each gauge gets a hidden channel that applies it.
class ColourMapConversion {
  public:
    using Item = SetupItemAdaptor;

    explicit ColourMapConversion(const ConversionContext& context) : context(context) {}

    /// Notes the gauges that take their colour from a channel which can't be converted. Whether there are
    /// some, and nothing else uses the channel.
    bool collectGauges(const Item& channel);
    /// Does nothing for a gauge that wasn't noted.
    void convert(const Item& gauge, const Item& copy) const;

  private:
    Item findOrCreateGradient(const Item& table) const;
    Item createModifier(const Item& gauge, const Item& preset) const;
    Item findInTarget(const Item& input) const;

    const ConversionContext& context;
    std::unordered_map<Velmora5::ItemHandle, Item> channelsByGauge;
};
