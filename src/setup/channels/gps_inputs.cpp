#include "setup/channels/gps_inputs.h"

#include <iterator>

namespace {

/// The ranges of the inputs 1 to 16.
constexpr GpsInputRange ranges[] = {
    {-2147483648.0, 2147483647.0}, // latitude
    {-2147483648.0, 2147483647.0}, // longitude
    {-100000, 100000},             // speed over ground
    {-10000, 20000},               // height
    {-36000000, 36000000},         // heading
    {0, 31},                       // satellites in use
    {0, 1},                        // fix
    {0, 255},                      // year, from 2000
    {1, 12},                       // month
    {1, 31},                       // day
    {0, 24},                       // hour
    {0, 61},                       // minute
    {0, 61},                       // second
    {0, 1000000},                  // horizontal accuracy
    {0, 1000000},                  // vertical accuracy
    {0, 255},                      // signal strength
};

} // namespace

std::optional<GpsInputRange> gpsInputRange(uint16_t input) {
    if (input < 1 || input > std::size(ranges)) return std::nullopt;
    return ranges[input - 1];
}
