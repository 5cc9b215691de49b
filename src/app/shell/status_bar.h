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

/// The main window's last line: a message, and fields in which features tell their state. It doesn't know
/// what they show: each indicator follows its own model.
class StatusBar final : public wxStatusBar, public quor::GuardedObject {
  public:
    enum class Indicator { AttachedDisplay, SetupCheck };

    explicit StatusBar(wxWindow* frame);

    /// Gives a child of the bar its field and its help key.
    void setIndicator(Indicator field, wxWindow* window);
    /// A field for the next CAN port of this computer, which has no width while the port is closed. `isOpen`
    /// is asked whenever the program is idle: who opens a port on another thread calls `wxWakeUpIdle`.
    void addCanPort(std::function<bool()> isOpen, std::function<void()> showWindow);
    /// From 0 to 100; hidden until somebody shows it.
    wxGauge& progress() const { return *gauge; }

    /// Follows the ports. Nothing is laid out while none has changed.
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
