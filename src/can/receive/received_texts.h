#pragma once

struct BitStringTable;
struct CanDbcData;

/// Adds texts for a signal's values that have none, as the display would show nothing for them. Each text is
/// the number, converted with the factor and the offset.
void addNumbersToTexts(BitStringTable& table, const CanDbcData& signal, double factor, double offset);
