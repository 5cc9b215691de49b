#pragma once

#include "framework/models/settings_properties.h"

class wxTopLevelWindow;

namespace qwx {

/// Remembers where a window stands, how large it is, and whether it fills the screen. The window must outlive
/// it. A place that no screen shows any more isn't taken.
class GeometrySetting final : public quor::SettingsProperty {
  public:
    GeometrySetting(const quor::String& key, wxTopLevelWindow* window)
        : SettingsProperty(key), window(window) {}

    void setValue(const quor::Variant& value) override;
    quor::Variant getValue() const override;

  private:
    wxTopLevelWindow* const window;
};

} // namespace qwx
