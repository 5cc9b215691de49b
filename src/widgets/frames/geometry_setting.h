#pragma once

#include <memory>

#include "framework/models/settings_properties.h"

class wxTopLevelWindow;

namespace qwx {

/// Stores a window's place and size, and whether it is maximised. The window must outlive this object. A
/// stored place that no screen shows is ignored. For a hidden window, the value is the place where it was
/// last shown.
class GeometrySetting final : public quor::SettingsProperty {
  public:
    GeometrySetting(const quor::String& key, wxTopLevelWindow* window);

    void setValue(const quor::Variant& value) override;
    quor::Variant getValue() const override;

  private:
    wxTopLevelWindow* const window;
    /// Empty until the window is hidden. Shared with the window's event handlers, which outlive this
    /// object.
    const std::shared_ptr<quor::String> lastShown = std::make_shared<quor::String>();
};

} // namespace qwx
