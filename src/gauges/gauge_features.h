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

/// What only some displays, or some versions of their firmware, offer for gauges.
struct GaugeFeature {
    const char* name; ///< as users read it, once it is translated
    FirmwareGate DisplayTypeInfo::* gate;
};

/// What has been set of a gauge, whose item may be one of a bare store. A name may come several times.
std::vector<GaugeFeature> listGaugeFeatures(const SetupItemAdaptor& gauge);

/// Whether a gauge's display draws what the item holds there. Otherwise it draws the gauge as if that were
/// missing.
bool isDrawn(const Gauge& gauge, uint16_t vid);
bool isDrawn(const SetupItem& gauge, ColourGradient::FillType gradient);

/// For the `load` of a gauge: gives copies of values that aren't drawn their defaults. The item keeps them
/// for another display.
template <uint16_t... vids, class... Values, class... Stored>
void resetUndrawn(const Gauge& gauge, VidProperty<vids, Values, Stored>&... fields) {
    ((isDrawn(gauge, vids) ? void() : fields.assign(fields.defaultValue())), ...);
}

/// Gives copies of texts whose colour is that of a channel their own colour, where the other display can't do
/// that. Where only the other one can, text messages whose colour follows a channel are no longer "Urgent
/// Only", which would make it direct.
void convertColourModes(const SetupItemAdaptor& copies, const DisplayTypeInfo& from,
                        const DisplayTypeInfo& to);

/// What gauges do on one display, and their copies can't do on another one. Gauges that this one doesn't know
/// at all are told elsewhere.
class GaugeLosses {
  public:
    GaugeLosses(const DisplayTypeInfo& from, const DisplayTypeInfo& to) : from(from), to(to) {}

    void add(const SetupItemAdaptor& gauge);
    /// Those below a page, or a group of copies.
    void addAll(const SetupItemAdaptor& page);
    /// The graphics among a setup's contents or the resources of copies, also those of selectors.
    void addGraphics(const SetupItemAdaptor& parent);
    /// One for each feature, with the names of the gauges or graphics.
    quor::StringList texts() const;

  private:
    bool isLost(FirmwareGate DisplayTypeInfo::* gate) const;
    void note(const char* feature, const quor::String& name);

    const DisplayTypeInfo &from, &to;
    std::vector<std::pair<const char*, quor::StringList>> losses;
    quor::StringList gaugesWithOtherFonts;
};
