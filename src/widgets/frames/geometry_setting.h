#pragma once

#include <memory>

#include "framework/models/settings_properties.h"

class wxTopLevelWindow;

namespace qwx {

/// Remembers where a window stands, how large it is, and whether it fills the screen. The window must outlive
/// it. A place that no screen shows any more isn't taken. Once hidden, the window stands where it last stood.
class GeometrySetting final : public quor::SettingsProperty {
  public:
    GeometrySetting(const quor::String& key, wxTopLevelWindow* window);

    void setValue(const quor::Variant& value) override;
    quor::Variant getValue() const override;

  private:
    wxTopLevelWindow* const window;
    /// Empty until the window has been shown. The window's own handlers share it.
    const std::shared_ptr<quor::String> lastShown = std::make_shared<quor::String>();
};

} // namespace qwx
