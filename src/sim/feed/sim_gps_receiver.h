#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

/// Plays a GPS module that speaks UBX. It answers a display's configuration, and once that has asked for
/// messages, reports position, time and satellites.
class SimGpsReceiver {
  public:
    using Time = std::chrono::steady_clock::time_point;

    /// The numbers of GPS sources. setup/channels/gps_inputs.h has their ranges.
    enum Input : uint16_t {
        Latitude = 1, ///< both in 10^-7 degrees
        Longitude,
        Speed,   ///< in 1/100 mph
        Height,  ///< in feet
        Heading, ///< in 1/100 degree
        Satellites,
        Fix,
        Year, ///< from 2000
        Month,
        Day,
        Hour,
        Minute,
        Second,
        HorizontalAccuracy,
        VerticalAccuracy,
        SignalStrength,
        InputCount = 20
    };

    explicit SimGpsReceiver(Time now);

    /// Passes over an input that there isn't.
    void setInput(uint16_t input, double value);

    /// What the display has sent, in any pieces.
    void feed(std::string_view bytes, Time now);
    /// Makes one report, if the last one is 50 ms old.
    void tick(Time now);
    /// What the display is to get. When there is any, a frame that isn't whole yet is given up.
    std::string takeOutput();

  private:
    void receive(char byte);
    void finishFrame();
    void answer(uint16_t message);
    void writeUbx(uint16_t message, std::string_view payload = {});
    int64_t whole(Input input) const;
    std::string positionReport() const;
    std::string satelliteReport() const;

    std::array<double, InputCount> inputs = {1, 0, 0, 0, 0,    0,    6,  3,  19, 1,
                                             1, 0, 0, 0, 2000, 4000, 90, 90, 6,  6};
    size_t syncBytesSeen = 0;
    std::string frame; // from its class on
    std::string output;
    std::string portConfig;
    bool navEnabled = false;
    Time frameStart;
    Time lastPeriod;
};
