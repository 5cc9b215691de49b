#pragma once

#include "framework/base/rc_object.h"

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

  protected:
    MainWindow();
    MainWindow(const MainWindow&) = delete;
    MainWindow& operator=(const MainWindow&) = delete;
    virtual ~MainWindow();
};
