#pragma once

#include <wx/bitmap.h>

#include <chrono>

#include "sim/host/frame_area.h"
#include "widgets/inputs/zoom_controls.h"
#include "widgets/layout/zoomed_window.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/panel.h"

class Simulator;

namespace quor {
class SettingsProperties;
}

/// Shows the picture of a simulated display, or why there is none, and lets the user press the display's
/// touch buttons. It fills a zoomed window.
class SimulatorScreen final : public qwx::Panel {
  public:
    explicit SimulatorScreen(qwx::ZoomedWindow* scrolled);

    /// Emitted with a button's index when it is pressed (true) or released (false).
    const quor::Signal<unsigned, bool> buttonChanged;
    const quor::Signal<> sizeChanged;

    /// Sets the simulator whose display is shown; null for none. The simulator may be destroyed before the
    /// screen.
    void setSimulator(Simulator* newSimulator);
    /// Returns the size of the display in its own pixels.
    wxSize displaySize() const { return display; }

  private:
    using Clock = std::chrono::steady_clock;

    bool isLinked() const;
    void attachSharedMemory();
    void setDisplaySize(wxSize size);
    void onAnimationTick();
    void paint();
    void paintFrameRate(wxDC& dc);
    void paintMessage(wxDC& dc, const quor::String& text, const wxColour& colour, const char* iconName) const;

    std::optional<unsigned> buttonAt(wxPoint position) const;
    void showHovered();
    void onMouse(wxMouseEvent& event);
    void release();

    qwx::ZoomedWindow& scrolled;
    quor::GuardedPtr<Simulator> simulator;
    quor::RefCountedGuardedPtr<qwx::AnimTimer> animation;
    wxBitmap frameBitmap;
    wxSize display{1036, 714};
    std::vector<wxRect> buttons;
    std::optional<unsigned> hovered;
    std::optional<unsigned> pressed;
    Clock::time_point lastRateTime = Clock::now();
    int paintCount = 0;
    double framesPerSecond = 0;
};

/// A zoomed window with the screen. The program's settings store the zoom.
class SimulatorScreenScrolled final : public qwx::ZoomedWindow, public qwx::ZoomControlsTarget {
  public:
    explicit SimulatorScreenScrolled(wxWindow* parent);
    ~SimulatorScreenScrolled() override;

    SimulatorScreen* const screen;

    double zoom() const override { return view().zoom; }
    void setZoom(double zoom) override { ZoomedWindow::setZoom(zoom); }
    bool isFit() const override { return fitsToWindow(); }
    void setFit(bool fit) override { setFitToWindow(fit); }

  private:
    quor::SettingsProperties settings();
};

/// Copies a picture into a bitmap. If their sizes differ, the bitmap is created again.
void copyPicture(const SimulatorFrameArea::Picture& picture, wxBitmap& bitmap);
