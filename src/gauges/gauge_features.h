#pragma once

#include <utility>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/displaytypes/firmware_gate.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/store/vid_property.h"

class Gauge;
class SetupItem;
class SetupItemAdaptor;
struct DisplayTypeInfo;

/// A feature of gauges that only some displays, or some versions of their firmware, support.
struct GaugeFeature {
    const char* name; ///< the text for users, before it is translated
    FirmwareGate DisplayTypeInfo::* gate;
};

/// Returns the features that a gauge uses. The same name may occur several times.
std::vector<GaugeFeature> listGaugeFeatures(const SetupItemAdaptor& gauge);

/// True if the gauge's display supports this value or gradient.
bool isDrawn(const Gauge& gauge, uint16_t vid);
bool isDrawn(const SetupItem& gauge, ColourGradient::FillType gradient);

/// Resets each field whose value the gauge's display doesn't support. The gauge's item keeps the value.
template <uint16_t... vids, class... Values, class... Stored>
void resetUndrawn(const Gauge& gauge, VidProperty<vids, Values, Stored>&... fields) {
    ((isDrawn(gauge, vids) ? void() : fields.assign(fields.defaultValue())), ...);
}

/// Adapts the colours of copied text gauges to another display. Only some displays support colours that come
/// directly from a channel.
void convertColourModes(const SetupItemAdaptor& copies, const DisplayTypeInfo& from,
                        const DisplayTypeInfo& to);

/// Collects what copies of gauges lose on another display. Unsupported types of gauges are reported
/// elsewhere.
class GaugeLosses {
  public:
    GaugeLosses(const DisplayTypeInfo& from, const DisplayTypeInfo& to) : from(from), to(to) {}

    void add(const SetupItemAdaptor& gauge);
    /// Adds all gauges of a page.
    void addAll(const SetupItemAdaptor& page);
    /// Adds the graphics below an item of the setup.
    void addGraphics(const SetupItemAdaptor& parent);
    /// Returns a text for each lost feature, with the names of the gauges or graphics.
    quor::StringList texts() const;

  private:
    bool isLost(FirmwareGate DisplayTypeInfo::* gate) const;
    void note(const char* feature, const quor::String& name);

    const DisplayTypeInfo &from, &to;
    std::vector<std::pair<const char*, quor::StringList>> losses;
    quor::StringList gaugesWithOtherFonts;
};
