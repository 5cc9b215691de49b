#pragma once

#include "devices/device_model.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
class Button;
class Label;
class Throbber;
} // namespace qwx

/// A list of the attached displays as cards. At first, the open setup's display is selected. Only the user
/// can select another one. The model may be destroyed before the list.
class DeviceListUI final : public qwx::Panel {
  public:
    /// If `isForSetup` is true, the selection begins anew when another setup is opened.
    DeviceListUI(wxWindow* parent, Display::DeviceModel& model, bool isForSetup = false);
    ~DeviceListUI() override;

    /// Returns the selected display; null if there is none or it isn't available.
    Display::DriverFactoryPtr selectedDevice() const;
    bool hasSelection() const { return selectedDevice() != nullptr; }

    /// Shows why the selected device can't be used. The text is empty if the device can be used.
    void setObjection(const quor::String& text);

    const quor::Signal<> selectionChanged;
    /// Emitted after a double click or Enter.
    const quor::Signal<> deviceActivated;

    qwx::AbstractModelGrid* const grid;
    qwx::Label* const errorLabel;
    qwx::Throbber* const throbber;
    qwx::Button* const refreshButton;

  private:
    void setUpGrid();
    void onGridSelection();
    void showSelection();
    void revealSelection();
    void showScanState();

    const quor::GuardedPtr<Display::DeviceModel> model;
    Display::DriverFactoryPtr selected; // kept even while it is off
    quor::String objection;
    bool isChosen = false; // true if the user has chosen `selected`, false if the program has
    bool hasBegun = false;
    bool isFollowingModel = false;
};
