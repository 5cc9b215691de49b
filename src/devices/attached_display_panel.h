#pragma once

#include "devices/driver_factory.h"
#include "widgets/buttons/icon_label.h"

namespace Display {
class DeviceModel;
}

/// The status bar's field that names the selected display.
class AttachedDisplayPanel final : public qwx::IconLabel {
  public:
    explicit AttachedDisplayPanel(wxWindow* parent);
    ~AttachedDisplayPanel() override;

    /// It may be null, and may end first.
    void setDeviceModel(Display::DeviceModel* newModel);

  private:
    void onDriverChanged(const Display::DriverFactoryPtr& device);

    quor::GuardedPtr<Display::DeviceModel> model;
};
