#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"

class AppPanel;
class SetupNode;

/// The interface through which panels use the main window.
class MainWindow {
  public:
    /// Returns null before the window is created, and after it is destroyed.
    static MainWindow* instance();

    /// Returns the visible page, or null if there is none.
    virtual AppPanel* currentPage() const = 0;
    /// Shows the page that contains an item, and selects the item there. False if no page contains it.
    virtual bool showNode(const quor::RCPtr<SetupNode>& node) = 0;
    /// Enables the commands that are possible at present, and disables the others.
    virtual void updateActions() = 0;

    /// False if the model of the attached display has no logger.
    bool canDisplayLog() const { return hasDisplayLogger; }
    /// Called when the attached display changes.
    void setCanDisplayLog(bool canLog);
    const quor::Signal<bool> canDisplayLogChanged;

  protected:
    MainWindow();
    MainWindow(const MainWindow&) = delete;
    MainWindow& operator=(const MainWindow&) = delete;
    virtual ~MainWindow();

  private:
    bool hasDisplayLogger = true;
};
