#pragma once

#include <optional>

#include "setup/channels/gauge_format.h"
#include "setup/store/setup_item_adaptor.h"

class Channel;
class SetupCheckModel;
class SetupItem;

namespace quor::units {
class UnitSystem;
}

/// The text for the format of a gauge, as the gauge's item stores it. It is a GaugeFormat, or a placeholder
/// such as "@name" for a property of the gauge's channel.
class GaugeFormatText {
  public:
    explicit GaugeFormatText(const Setup* setup = nullptr) : setup(setup) {}
    GaugeFormatText(const GaugeFormatText&) = delete;
    GaugeFormatText& operator=(const GaugeFormatText&) = delete;

    const quor::String& text() const { return formatText; }
    bool isPlaceholder() const { return formatText.StartsWith(L"@"); }
    const GaugeFormat& format() const;

    /// Sets the text. True if it has changed. Throws quor::PropertyError if the text is neither a placeholder
    /// nor a valid format.
    bool setText(const quor::String& text);
    /// Reads the item's text, even if it is invalid.
    void readFromItem(const ValueInterface& gauge);
    void writeToItem(ValueInterface& gauge) const;

    /// Reports an invalid text to the setup's checks.
    void reportProblems(SetupCheckModel& checks, const quor::RCPtr<SetupItem>& gauge) const;

  private:
    const Setup* setup;
    quor::String formatText;
    mutable std::optional<GaugeFormat> parsed; // empty until it is needed
};

/// Returns the text for the placeholder "@name" or "@units". Returns "!FORMAT" for any other text.
quor::String resolvePlaceholder(const quor::String& text, Channel& channel);
/// Does the same for a channel given by its item.
quor::String resolvePlaceholder(const quor::String& text, const SetupItemAdaptor& channel,
                                const quor::units::UnitSystem& unitSystem);
