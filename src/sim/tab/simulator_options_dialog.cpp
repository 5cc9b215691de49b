#include "sim/tab/simulator_options_dialog.h"

#include "can/ports/can_ports_window.h"
#include "framework/base/translate.h"
#include "sim/tab/simulator_tab.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;
using quor::withHelpId;

namespace {

String optionsSummary(bool isModelSupported) {
    const String text = translate(
        "Local launch settings apply to the next simulator run and are not saved in the "
        "display setup.\nStop the simulator to change them.");
    if (!isModelSupported) return text;
    return text + "\n\n" +
           translate(
               "Blank model paths inherit JWX_MODEL_DLL / JWX_MODEL_IMAGE environment variables.\nAn "
               "embedded model image takes precedence over \"Model Image\".");
}

qwx::FileBrowseEdit* createPathEdit(wxWindow* parent, const String& key, const String& path,
                                    const char* filter) {
    auto* const edit = new qwx::FileBrowseEdit(parent);
    edit->options.wildcard = translate(filter);
    edit->options.style = wxFD_OPEN | wxFD_FILE_MUST_EXIST;
    edit->setHistoryKey("SimulatorOptionsDialog/" + key + "History");
    edit->setPath(path);
    edit->SetMinSize({parent->FromDIP(360), wxDefaultCoord});
    return edit;
}

} // namespace

SimulatorOptionsDialog::SimulatorOptionsDialog(SimulatorTab& tab, const SimulatorOptions& options,
                                               bool isModelSupported)
    : Dialog(&tab, translate("Simulator Options"), wxDEFAULT_DIALOG_STYLE, "SimulatorOptionsDialog"),
      tab(tab) {
    setDestroyWhenEnded(true);
    auto* const summary =
        withHelpId("SimulatorOptionsDialog/summary",
                   new qwx::IconLabel(this, FindThemedPng("info"), optionsSummary(isModelSupported)));
    auto* const canPorts =
        withHelpId("SimulatorOptionsDialog/connectCan", new qwx::Button(this, FindThemedPng("connect")));
    canPorts->clicked.connect(this, [this] {
        runGuarded(this, [this] { CanPortsWindow::showForPort(wxGetTopLevelParent(&this->tab), 0); });
    });

    modelDll = createPathEdit(this, "modelDll", options.modelDll, "Native model library (*.so)|*.so");
    modelImage = createPathEdit(this, "modelImage", options.modelImage, "CM4 Model Image (*.bin)|*.bin");
    firmwareDll = createPathEdit(this, "firmwareDll", options.firmwareDll,
                                 "Simulator firmware (*.so)|*.so|All files (*)|*");
    startupDelay = new qwx::TextEdit(this, quor::toString(options.startupDelay));
    auto rows = qwx::SizerChain::flex(0, 2);
    rows.growColumn(1);
    const auto addRow = [&](const std::string& key, wxWindow* editor, bool isShown) {
        wxWindow* const label = withHelpId(key + "Label", new qwx::Label(this));
        withHelpId(key, editor);
        editControls.insert(editControls.end(), {label, editor});
        label->Show(isShown);
        editor->Show(isShown);
        if (isShown) rows.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(editor, 1, wxEXPAND);
    };
    addRow("SimulatorOptionsDialog/modelDll", modelDll, isModelSupported);
    addRow("SimulatorOptionsDialog/modelImage", modelImage, isModelSupported);
    addRow("SimulatorOptionsDialog/firmwareDll", firmwareDll, true);
    addRow("SimulatorOptionsDialog/startupDelay", startupDelay, true);

    editControls.push_back(withHelpId("SimulatorOptionsDialog/ok", qwx::createOkButton(this)));
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(editControls.back());
    buttons.add(withHelpId("SimulatorOptionsDialog/cancel", qwx::createCancelButton(this)));
    auto content = qwx::SizerChain::vertical();
    content.add(summary).add(canPorts).add(rows, 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, wxDefaultSize);
}

void SimulatorOptionsDialog::setEditable(bool isEditable) {
    for (wxWindow* const control : editControls) control->Enable(isEditable);
}

SimulatorOptions SimulatorOptionsDialog::options() const {
    return {modelDll->path(), modelImage->path(), firmwareDll->path(),
            parseStartupDelay(startupDelay->text())};
}

void SimulatorOptionsDialog::accept() {
    if (!Validate()) return; // also commits the texts that are being typed
    if (!runGuarded(this, [this] { tab.setOptions(options()); })) endDialog(wxID_OK);
}
