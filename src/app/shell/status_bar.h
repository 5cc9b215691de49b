#pragma once

#include <functional>
#include <vector>

#include <wx/statusbr.h>

#include "framework/base/guarded_object.h"

class wxGauge;

namespace qwx {
class IconLabel;
class Label;
} // namespace qwx

/// The main window's status bar: a message, and fields in which features show their state.
class StatusBar final : public wxStatusBar, public quor::GuardedObject {
  public:
    enum class Indicator { AttachedDisplay, SetupCheck };

    explicit StatusBar(wxWindow* frame);

    /// Places a child of the bar in a field, with the field's help text.
    void setIndicator(Indicator field, wxWindow* window);
    /// Adds a field for the next CAN port. The field is hidden while the port is closed. `isOpen` is called
    /// whenever the program is idle.
    void addCanPort(std::function<bool()> isOpen, std::function<void()> showWindow);
    /// Returns the progress bar, from 0 to 100. It is hidden until a caller shows it.
    wxGauge& progress() const { return *gauge; }

    /// Shows the fields of open ports.
    void updateStatus();
    bool Layout() override;

  protected:
    void DoUpdateStatusText(int field) override;

  private:
    struct Port {
        qwx::IconLabel* label;
        std::function<bool()> isOpen;
    };

    void applyWidths();
    void placeWindows();
    wxRect fieldRect(int field) const;

    qwx::Label* const message;
    wxGauge* const gauge;
    wxWindow* attachedDisplay = nullptr;
    wxWindow* setupCheck = nullptr;
    std::vector<Port> ports;
};
