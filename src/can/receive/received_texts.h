#pragma once

struct BitStringTable;
struct CanDbcData;

/// Adds a text for each of a signal's values that has none: the number, converted with the factor and the
/// offset. Databases often have texts for a few values, and the display would show nothing for the others. A
/// signal of more than 8 bits only gets the numbers that 8 bits can have, and a signal of one bit gets none.
void addNumbersToTexts(BitStringTable& table, const CanDbcData& signal, double factor, double offset);
