/*
 * Shows the connected display as an icon with its name, or that none is connected or chosen. A new
 * model, a change of device and a finished scan all lead to onDriverChanged(), which works out the
 * icon and label afresh.
 */
#include "devices/attached_display_panel.h"

#include "devices/device_model.h"
#include "framework/base/translate.h"
#include "widgets/graphics/find_icon.h"

AttachedDisplayPanel::AttachedDisplayPanel(wxWindow* parent) : IconLabel(parent) {
    onDriverChanged(nullptr);
}

AttachedDisplayPanel::~AttachedDisplayPanel() = default;

void AttachedDisplayPanel::setDeviceModel(Display::DeviceModel* newModel) {
    // Otherwise the former model would go on changing the label.
    if (model) {
        model->currentDeviceChanged.disconnect(this);
        model->scanned.disconnect(this);
    }
    model = newModel;
    if (model) {
        model->currentDeviceChanged.connect(this, &AttachedDisplayPanel::onDriverChanged);
        // A scan can change the label although the device stays the same, for example when a
        // second display turns up and the serial number is needed to tell them apart.
        model->scanned.connect(this, [this] { onDriverChanged(model->currentDevice()); });
    }
    onDriverChanged(model ? model->currentDevice() : nullptr);
}

void AttachedDisplayPanel::onDriverChanged(const Display::DriverFactoryPtr& device) {
    const bool isToChoose = !device && model && model->hasDevices();
    setIcon(FindThemedPng(device ? "connect" : "disconnect"));
    const bool isOneOfSeveral = device && !device->serialNumber().empty() && model->isOneOfSeveral(*device);
    SetLabel(isOneOfSeveral ? device->name() + " (" + device->serialNumber() + ")"
             : device       ? device->name()
             : isToChoose   ? quor::translate("Not chosen")
                            : quor::translate("Disconnected"));
}
