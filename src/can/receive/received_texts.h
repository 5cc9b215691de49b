#pragma once

class Setup;
struct BitStringTable;
struct CanDbcData;

/// Gives each value of a signal that has no text its number, as the factor and the offset make it. Databases
/// tell texts of single values, and the display would leave the others blank. A signal of more than 8 bits
/// gets the numbers of as many, and one of a single bit none.
void addNumbersToTexts(BitStringTable& table, const CanDbcData& signal, double factor, double offset);

/// The same for the texts that databases have brought into a setup of an earlier version, which only added
/// the numbers on the way to the display.
void addNumbersToFormerTexts(Setup& setup);
