#pragma once

#include "devices/device_model.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
class Button;
class Label;
class Throbber;
} // namespace qwx

/// The attached displays as cards, of which the user chooses one. What he has chosen stays selected here
/// until he chooses another one, whatever other windows do; while it isn't attached, nothing is. The model
/// may end first.
class DeviceListUI final : public qwx::Panel {
  public:
    /// Until the user chooses, the display of the last task of this kind is selected. Without a kind, the
    /// list is for the open setup, and that one's is.
    DeviceListUI(wxWindow* parent, Display::DeviceModel& model, const quor::String& kindOfTask = {});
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
    const bool isForSetup;
    const Display::DeviceModel::Use lastUse; // when the list was made: later ones are other windows'
    Display::DriverFactoryPtr selected;      // also while it isn't attached
    quor::String objection;
    bool isChosenByUser = false;
    bool isFollowingModel = false;
};
