#pragma once

struct ConversionContext;

/// Removes the source's filters that the target's display doesn't support. Their readers then read the
/// unfiltered channel.
void bypassUnknownFilters(const ConversionContext& context);
/// Removes the target's filters and conversions whose readers weren't converted. Call this at the end.
void removeUnreadStages(const ConversionContext& context);
