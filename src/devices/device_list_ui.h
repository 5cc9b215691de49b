#pragma once

#include "devices/device_model.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
class Button;
class Label;
class Throbber;
} // namespace qwx

/// The attached displays as cards. It begins with the open setup's display, as soon as others have had time
/// to answer. After that only the user selects another one: what other windows do changes nothing, and while
/// the selected one is off, none is. The model may end first.
class DeviceListUI final : public qwx::Panel {
  public:
    /// A list in which that setup is sent begins anew when another one is opened.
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
    void onGridSelection();
    void showSelection();
    void revealSelection();
    void showScanState();

    const quor::GuardedPtr<Display::DeviceModel> model;
    Display::DriverFactoryPtr selected; // also while it is off
    quor::String objection;
    bool isChosen = false; // by the user, and not for being the only one
    bool hasBegun = false;
    bool isFollowingModel = false;
};
