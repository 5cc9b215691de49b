#include "setup/panels/main_window.h"

namespace {

MainWindow* mainWindow = nullptr;

} // namespace

MainWindow* MainWindow::instance() {
    return mainWindow;
}

MainWindow::MainWindow() {
    mainWindow = this;
}

MainWindow::~MainWindow() {
    mainWindow = nullptr;
}
