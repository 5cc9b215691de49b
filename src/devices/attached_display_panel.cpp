#include "devices/attached_display_panel.h"

#include "devices/device_model.h"
#include "framework/base/translate.h"
#include "widgets/graphics/find_icon.h"

AttachedDisplayPanel::AttachedDisplayPanel(wxWindow* parent) : IconLabel(parent) {
    onDriverChanged(nullptr);
}

AttachedDisplayPanel::~AttachedDisplayPanel() = default;

void AttachedDisplayPanel::setDeviceModel(Display::DeviceModel* newModel) {
    if (model) model->currentDeviceChanged.disconnect(this);
    model = newModel;
    if (model) model->currentDeviceChanged.connect(this, &AttachedDisplayPanel::onDriverChanged);
    onDriverChanged(model ? model->currentDevice() : nullptr);
}

void AttachedDisplayPanel::onDriverChanged(const Display::DriverFactoryPtr& device) {
    setIcon(FindThemedPng(device ? "connect" : "disconnect"));
    SetLabel(device ? device->name() : quor::translate("Disconnected"));
}
