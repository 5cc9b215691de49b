/*
 * Translates a stored rate code to its text and its period through one table, so code 3 gives
 * "100Hz" and 10 ms.
 */
#include "setup/model/rate_code.h"

#include <iterator>

namespace {

// The code is the index of the row, so another order would change the meaning of stored setups.
constexpr struct {
    const char* text;
    uint32_t periodMs;
} rates[] = {
    {"1kHz", 1},    {"500Hz", 2},   {"200Hz", 5},  {"100Hz", 10},  {"50Hz", 20},   {"20Hz", 50},
    {"10Hz", 100},  {"5Hz", 200},   {"2Hz", 500},  {"1Hz", 1000},  {"2s", 2000},   {"5s", 5000},
    {"10s", 10000}, {"30s", 30000}, {"1m", 60000}, {"2m", 120000}, {"5m", 300000},
};
static_assert(std::size(rates) == rateCodeCount);

} // namespace

quor::String rateText(uint8_t code) {
    return code < rateCodeCount ? rates[code].text : "-";
}

uint32_t ratePeriodMs(uint8_t code) {
    return code < rateCodeCount ? rates[code].periodMs : 0;
}
