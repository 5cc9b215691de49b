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

/// The text that tells how a gauge shows its value, as its item keeps it: a GaugeFormat, or a placeholder
/// such as "@name" for something that the gauge's channel knows.
class GaugeFormatText {
  public:
    explicit GaugeFormatText(const Setup* setup = nullptr) : setup(setup) {}
    GaugeFormatText(const GaugeFormatText&) = delete;
    GaugeFormatText& operator=(const GaugeFormatText&) = delete;

    const quor::String& text() const { return formatText; }
    bool isPlaceholder() const { return formatText.StartsWith(L"@"); }
    const GaugeFormat& format() const;

    /// Whether the text was another one. Throws quor::PropertyError for one that is neither a placeholder nor
    /// a format, and keeps the former one.
    bool setText(const quor::String& text);
    /// Takes whatever the item holds.
    void readFromItem(const ValueInterface& gauge);
    void writeToItem(ValueInterface& gauge) const;

    /// Tells the setup's checks of a text that can't be shown.
    void reportProblems(SetupCheckModel& checks, const quor::RCPtr<SetupItem>& gauge) const;

  private:
    const Setup* setup;
    quor::String formatText;
    mutable std::optional<GaugeFormat> parsed; // once it was needed
};

/// What a placeholder stands for: "@name" or "@units". "!FORMAT" for anything else.
quor::String resolvePlaceholder(const quor::String& text, Channel& channel);
/// The same for a channel's item in a bare store.
quor::String resolvePlaceholder(const quor::String& text, const SetupItemAdaptor& channel,
                                const quor::units::UnitSystem& unitSystem);
