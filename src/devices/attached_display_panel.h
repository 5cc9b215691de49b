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

    /// Sets the model. It may be null, and may be destroyed before the panel.
    void setDeviceModel(Display::DeviceModel* newModel);

  private:
    void onDriverChanged(const Display::DriverFactoryPtr& device);

    quor::GuardedPtr<Display::DeviceModel> model;
};
