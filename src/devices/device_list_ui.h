#pragma once

#include "devices/driver_factory.h"
#include "widgets/windows/panel.h"

namespace Display {
class DeviceModel;
}

namespace qwx {
class AbstractModelGrid;
class Button;
class Label;
class Throbber;
} // namespace qwx

/// The attached displays as cards, of which the user chooses one: the model's current device. The model may
/// end first.
class DeviceListUI final : public qwx::Panel {
  public:
    /// It begins with the open setup's display when that is to be sent. What the user selects ends with it,
    /// unless the model was told that it is for the setup.
    DeviceListUI(wxWindow* parent, Display::DeviceModel& model, bool isForSetup = false);
    ~DeviceListUI() override;

    /// Null unless an available one is selected.
    Display::DriverFactoryPtr selectedDevice() const;
    bool hasSelection() const { return selectedDevice() != nullptr; }

    /// Tells why the selected device can't be used; empty when it can.
    void setObjection(const quor::String& text);

    const quor::Signal<> selectionChanged;
    /// By a double click or Enter.
    const quor::Signal<> deviceActivated;

    qwx::AbstractModelGrid* const grid;
    qwx::Label* const errorLabel;
    qwx::Throbber* const throbber;
    qwx::Button* const refreshButton;

  private:
    void setUpGrid();
    void searchNowAndThen();
    void onGridSelection();
    void showCurrentDevice();
    void revealSelection();
    void showScanState();

    const quor::GuardedPtr<Display::DeviceModel> model;
    Display::DriverFactoryPtr shown; // as the selected one
    quor::String objection;
    bool hasLostShown = false;
    bool isFollowingModel = false;
};
