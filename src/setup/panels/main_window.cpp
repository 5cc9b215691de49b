/*
 * Keeps the pointer that `instance` returns, from construction to destruction of the window, and
 * reports changes of the display's ability to log.
 */
#include "setup/panels/main_window.h"

namespace {

MainWindow* mainWindow = nullptr;

} // namespace

MainWindow* MainWindow::instance() {
    return mainWindow;
}

void MainWindow::setCanDisplayLog(bool canLog) {
    if (canLog == hasDisplayLogger) return;
    hasDisplayLogger = canLog;
    canDisplayLogChanged.emit(canLog);
}

MainWindow::MainWindow() {
    mainWindow = this;
}

MainWindow::~MainWindow() {
    mainWindow = nullptr;
}
