#pragma once

struct BitStringTable;
struct CanDbcData;

/// Gives each value of a signal that has no text its number, as the factor and the offset make it. Databases
/// tell texts of single values, and the display would leave the others blank. A signal of more than 8 bits
/// gets the numbers of as many, and one of a single bit none.
void addNumbersToTexts(BitStringTable& table, const CanDbcData& signal, double factor, double offset);
