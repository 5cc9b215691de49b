#pragma once

#include <functional>
#include <map>

#include <wx/timer.h>

#include "can/ports/can_ports_manager.h"
#include "can/ports/capture_export.h"
#include "widgets/frames/dialog.h"

class CanPortsActivityList;

namespace qwx {
class CheckBox;
template <class Value>
class DataBoundComboBox;
class Label;
} // namespace qwx

/// The window in which the user opens and closes one of the PC's CAN ports, watches its frames, saves its
/// capture and plays traces. The same class also shows a saved capture, page by page. The window isn't modal,
/// and destroys itself when it is closed. The manager must outlive it.
class CanPortsWindow final : public qwx::Dialog {
  public:
    /// Shows the port's window. Creates the window and the port if needed.
    static CanPortsWindow& showForPort(wxWindow* parent, size_t index,
                                       CanPortsManager& ports = CanPortsManager::instance());

    CanPortsWindow(wxWindow* parent, CanPortsManager& ports, size_t index);
    /// Shows a saved capture. Exported traces get the channel number `index` + 1, unless the user chooses
    /// another. Throws a quor::Exception if the capture is null.
    CanPortsWindow(wxWindow* parent, CanPortsManager& ports, std::shared_ptr<quor::qcap::File> capture,
                   const quor::String& path, size_t index);

  private:
    CanPortsWindow(wxWindow* parent, CanPortsManager& ports, size_t index,
                   std::shared_ptr<quor::qcap::File> file);

    qwx::Button* createButton(const char* helpKey, const char* icon, std::function<void()> command);
    qwx::Label* createWrappingLabel(const char* helpKey);
    void addPortControls(qwx::SizerChain& content);
    void addFilterRow(qwx::SizerChain& content);
    void addPageRow(qwx::SizerChain& content);
    void addFileButtons(qwx::SizerChain& content);

    void refreshGuarded();
    void syncPorts();
    void refreshPort();
    void refreshPage();
    void showText(qwx::Label* label, const quor::String& text);

    void showConfiguration();
    void openPort();
    void showPortsMenu();
    void sendAscFile();
    void setCaptureEnabled(bool isOn);
    void clearCapture();
    void applyFilterText(const quor::String& text);
    void stepPage(int direction);
    void openCapture();
    void saveCapture(canmonitor::ExportFormat format);
    void runExport(const canmonitor::ExportTask& task);

    CanPortsManager& ports;
    const size_t index;
    const std::shared_ptr<quor::qcap::File> file; // null for a port
    uint64_t pageStart = 0;
    bool isFilterTextValid = true;
    bool isFilterPending = false;
    bool isExporting = false;
    std::map<const qwx::Label*, quor::String> shownTexts;
    wxTimer timer{this};

    qwx::Label* synopsis = nullptr;
    qwx::Label* error = nullptr;
    qwx::Label* guidance = nullptr;
    CanPortsActivityList* list = nullptr;
    qwx::Button* exportAsc = nullptr;

    // Only for a port
    qwx::Button* configure = nullptr;
    qwx::Button* open = nullptr;
    qwx::Button* closePort = nullptr;
    qwx::Button* sendAsc = nullptr;
    qwx::Button* otherPort = nullptr;
    qwx::Label* status = nullptr;
    qwx::Label* protectedBus = nullptr;
    qwx::Label* counters = nullptr;
    qwx::CheckBox* captureEnabled = nullptr;
    qwx::CheckBox* pause = nullptr;

    // Only for a file
    qwx::Button* previousPage = nullptr;
    qwx::Button* nextPage = nullptr;
    qwx::Label* page = nullptr;
    qwx::DataBoundComboBox<int>* ascChannel = nullptr;
};
