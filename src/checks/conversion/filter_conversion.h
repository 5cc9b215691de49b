#pragma once

struct ConversionContext;

/// Removes filters from the source that the target's display doesn't support. Their readers then read the
/// unfiltered channel.
void bypassUnknownFilters(const ConversionContext& context);
/// Removes filters and conversions from the target that only belonged to channels which its display doesn't
/// have. Call it at the end.
void removeUnreadStages(const ConversionContext& context);
