#pragma once

struct ConversionContext;

/// Takes the filters out of the source that the target's display doesn't know. What they have filtered is
/// read directly from then on.
void bypassUnknownFilters(const ConversionContext& context);
/// Takes out of the target what only served channels that its display hasn't got. For the end.
void removeUnreadStages(const ConversionContext& context);
