#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

/// Simulates a GPS module with the UBX protocol. The module answers the display's configuration messages.
/// Once the display has asked for reports, the module sends position, time and satellites.
class SimGpsReceiver {
  public:
    using Time = std::chrono::steady_clock::time_point;

    /// The numbers of the GPS inputs. Their ranges are in setup/channels/gps_inputs.h.
    enum Input : uint16_t {
        Latitude = 1, ///< latitude and longitude are in 10^-7 degrees
        Longitude,
        Speed,   ///< in 1/100 mph
        Height,  ///< in feet
        Heading, ///< in 1/100 degree
        Satellites,
        Fix,
        Year, ///< counted from 2000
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

    /// Sets the value of an input. An unknown input is ignored.
    void setInput(uint16_t input, double value);

    /// Takes bytes that the display has sent. A message may arrive in several pieces.
    void feed(std::string_view bytes, Time now);
    /// Makes a report if the last one is at least 50 ms old.
    void tick(Time now);
    /// Returns the bytes for the display, and clears them.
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
    std::string frame; // the message being received, without sync bytes
    std::string output;
    std::string portConfig;
    bool navEnabled = false;
    Time frameStart;
    Time lastPeriod;
};
