#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"

class AppPanel;
class SetupNode;

/// What panels ask of the main window that shows them.
class MainWindow {
  public:
    /// Null before the window is made and after its end.
    static MainWindow* instance();

    /// The page that the user sees; null when there is none.
    virtual AppPanel* currentPage() const = 0;
    /// Brings the page of an item to the front and selects it there. False when no page has it.
    virtual bool showNode(const quor::RCPtr<SetupNode>& node) = 0;
    /// Enables the commands that can do something now.
    virtual void updateActions() = 0;

    /// Whether the attached display has a logger. True while none is attached.
    bool canDisplayLog() const { return hasDisplayLogger; }
    /// For whoever knows of displays.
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
