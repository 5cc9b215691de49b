/*
 * Shows the model installed in the open setup, its firmware storage and protection, and the
 * channels exchanged with it over the model's CAN port. The command buttons trigger the
 * application's main actions, while erasing embedded firmware and changing the protection are done
 * here through the package functions, which report their errors. Commands pass through
 * runAndUpdate(), which refreshes the page afterwards, so controls are written from the setup in
 * update() and hold no state of their own. The constructor must create every control and both
 * lists before the first update.
 */
#include "sim/packages/jwx_model_setup_panel.h"

#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/installed_model.h"
#include "setup/model/setup.h"
#include "sim/packages/model_changes.h"
#include "sim/packages/model_signals.h"
#include "sim/packages/run_reported.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/run_guarded.h"

using quor::RCPtr;
using quor::String;
using quor::translate;
using qwx::SizerChain;

namespace {

// Serves as the minimum of both the grids and the splitter panes, so a pane can't become narrower
// than its list.
constexpr int leastListWidth = 160;

template <class Window>
Window* modelPageControl(const std::string& key, Window* window) {
    return quor::withHelpId("JwxModelSetupPanel/" + key, window);
}

// Returns null if there is no such action; callers must test for it.
qwx::Action* findMainAction(const char* key) {
    return qwx::ActionHandler::instance().findByName(String("actions/") + key);
}

// A signal without a usable channel still gets a row, so the number in the heading stays equal to
// the number of signals.
String listedChannelName(const RCPtr<SetupItem>& item) {
    const UnifiedChannel* const channel = item ? unifiedChannelOfItem(item) : nullptr;
    return channel ? channel->displayName() : translate("Unavailable");
}

std::vector<String> channelsFromModel(const Setup& setup) {
    std::vector<String> names;
    for (const RCPtr<SetupItem>& source : JwModelPackageLocal::modelSources(setup)) {
        // A source is listed under the channel that reads it, or under its own name if nothing
        // does. With several readers, only the first is shown, so there is one row per source.
        const std::vector<RCPtr<SetupItem>> readers = channelsReading(source);
        names.push_back(listedChannelName(readers.empty() ? source : readers.front()));
    }
    return names;
}

// Lists one row per signal: two messages with 3 and 2 signals give 5 rows, even if the same
// channel is sent twice.
std::vector<String> channelsToModel(const Setup& setup) {
    std::vector<String> names;
    for (const CanTransmitMsg& message : CanTransmitMsg::listOnPort(setup, modelCanPort))
        for (const CanTransmitSignal& signal : message.signals())
            names.push_back(listedChannelName(signal.sourceChannel()));
    return names;
}

} // namespace

/// The list of the channels in one direction.
class JwxModelSetupPanel::SignalList {
  public:
    SignalList(wxWindow* parent, const std::string& key, String title)
        : title(std::move(title)), heading(modelPageControl(key + "Heading", new qwx::LabelDivider(parent))) {
        using Editor = qwx::GenericModelEditor;
        names.traits().columns.front().text = translate("Channel");
        wxSizer* const list = editor.create(parent, Editor::Header);
        editor.setModel(&names);
        editor.grid().setDeleteKeyEnabled(false);
        modelPageControl(key + "Signals", &editor.grid())
            ->SetMinSize({leastListWidth, 8 * parent->GetCharHeight()});
        layout = SizerChain::vertical().add(heading, 0, wxEXPAND).add(list, 1, wxEXPAND).build();
    }
    // The grid shows rows that are held in `names`, so it has to let go of them before the members
    // are destroyed.
    ~SignalList() { editor.setModel(nullptr); }

    void show(std::vector<String> channels) {
        // The count is read first, because the next step moves the rows away. Equal rows aren't
        // assigned again, as show() runs on each update and usually finds the same channels.
        heading->SetLabel(title + " - " + quor::toString(channels.size()));
        if (channels != names.rows()) names.assign(std::move(channels));
    }

    wxSizer* layout = nullptr;

  private:
    const String title;
    qwx::LabelDivider* const heading;
    quor::VectorModel<String> names;
    qwx::GenericModelEditor editor;
};

JwxModelSetupPanel::JwxModelSetupPanel(wxWindow* parent) : SetupPanel(parent) {
    constexpr auto sideBySide = qwx::SplitDirection::SideBySide;
    auto content = SizerChain::vertical(2 * qwx::defaultBorder());
    content.add(createCommands(), 0, wxEXPAND).add(createFacts(), 0, wxEXPAND);

    received = std::make_unique<SignalList>(this, "rx", translate("Receive From Model"));
    sent = std::make_unique<SignalList>(this, "tx", translate("Transmit To Model"));
    auto* const lists = new qwx::SplitterLayout(this);
    lists->setPanes(received->layout, sent->layout, sideBySide);
    lists->setMinimumPaneSize(leastListWidth);
    content.add(lists, 1, wxEXPAND);

    auto* const outer = new qwx::SplitterLayout(this);
    // The second pane holds only a spacer, so the content can start 800 wide instead of filling a
    // wide window.
    outer->setPanes(content.build(), SizerChain::horizontal().addSpacer(0, 1).build(), sideBySide);
    outer->setPaneSizes(800, -1);
    SetSizer(SizerChain::vertical().add(outer, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    // update() writes to the fields, the buttons and both lists, so this can't come earlier.
    updateNow();
    settings.append(outer->stateSetting("JwxModelSetupPanel/splitter/outer"));
    settings.append(lists->stateSetting("JwxModelSetupPanel/splitter/signals"));
    // Restores the splitters, which must have been appended before this. The destructor saves them
    // while the child windows still exist.
    settings.loadFromApp();
}

JwxModelSetupPanel::~JwxModelSetupPanel() {
    settings.saveToApp();
}

// The action is looked up at each click, and runs only if it is enabled at that moment. `action`
// is kept as a bare pointer, so it must be a string literal or live as long as the button. Without
// `isPossible`, the button isn't added to `commands`, so update() never disables it; this is how
// the project tools stay available without an editable setup.
qwx::Button* JwxModelSetupPanel::createCommandButton(const char* key, const char* icon, const char* action,
                                                     bool (*isPossible)(const Setup&)) {
    auto* const button = modelPageControl(key, new qwx::Button(this, FindThemedPng(icon)));
    button->clicked.connect(this, [this, action] {
        runAndUpdate([action] {
            if (qwx::Action* const found = findMainAction(action); found && found->isEnabled())
                found->trigger();
        });
    });
    if (isPossible) commands.push_back({button, action, isPossible});
    return button;
}

SizerChain JwxModelSetupPanel::createCommands() {
    // Even these buttons need an editable setup, as update() tests that before it calls the
    // condition.
    const auto always = [](const Setup&) { return true; };
    const auto hasFile = [](const Setup& each) { return !modelPackagePath(each).empty(); };
    const auto hasModel = [](const Setup& each) { return bool(installedModelItem(each)); };
    auto rows = SizerChain::vertical(2 * qwx::defaultBorder());
    rows.add(modelPageControl("heading", new qwx::LabelDivider(this)), 0, wxEXPAND);
    rows.add(SizerChain::horizontal()
                 .add(createCommandButton("loadModel", "folder-open", "importModel", always))
                 .add(createCommandButton("reloadModel", "refresh", "reloadModel", hasFile))
                 .add(createCommandButton("removeModel", "delete", "removeModel", hasModel))
                 .add(createCommandButton("projectTools", "folder-open", "jwxProjectTools")));
    rows.add(modelPageControl("independentModelHeading", new qwx::LabelDivider(this)), 0, wxEXPAND);
    rows.add(SizerChain::horizontal()
                 .add(createCommandButton("programIndependentModel", "firmware-upload",
                                          "programModelProcessor", always))
                 .add(createCommandButton("eraseIndependentModel", "delete", "eraseModelProcessor", always)));
    return rows;
}

SizerChain JwxModelSetupPanel::createFacts() {
    constexpr int centred = wxALIGN_CENTER_VERTICAL;
    auto facts = SizerChain::flex(0, 2);
    facts.growColumn(1);
    const auto addLabel = [&](const std::string& key) {
        facts.add(modelPageControl(key + "Label", new qwx::Label(this)), 0, centred);
    };
    // Adds the label but leaves the field to the caller, because each label must be followed by
    // exactly one item in the two-column grid. The storage field shares its cell with the erase
    // button, so these two go into a sizer first.
    const auto labelledField = [&](const char* key, int characters) {
        addLabel(key);
        auto* const field = modelPageControl(key, new qwx::TextEdit(this, {}, wxTE_READONLY));
        field->SetMinSize({characters * GetCharWidth(), -1});
        return field;
    };
    name = labelledField("name", 40);
    facts.add(name, 0, wxEXPAND);
    epk = labelledField("epk", 40);
    facts.add(epk, 0, wxEXPAND);
    hash = labelledField("hash", 40);
    facts.add(hash, 0, wxEXPAND);
    storage = labelledField("storage", 24);
    erase = modelPageControl("eraseEmbeddedFirmware", new qwx::Button(this, FindThemedPng("delete")));
    erase->clicked.connect(this, [this] { runAndUpdate([this] { eraseFirmware(); }); });
    facts.add(SizerChain::horizontal().add(storage, 0, centred).add(erase, 0, centred));
    bytes = labelledField("bytes", 24);
    facts.add(bytes);

    addLabel("protection");
    protection = modelPageControl("protection", new qwx::CheckBox(this));
    // The click has already changed the check box. If protect() does nothing or fails, the update
    // afterwards sets it back to the setup's real state.
    protection->clicked.connect(this, [this](bool isOn) { runAndUpdate([&] { protect(isOn); }); });
    protectionStatus = modelPageControl("protectionStatus", new qwx::Label(this));
    facts.add(SizerChain::horizontal(4 * qwx::defaultBorder())
                  .add(protection, 0, centred)
                  .add(protectionStatus, 0, centred));
    return facts;
}

RCPtr<SetupNode> JwxModelSetupPanel::findNode(Setup& shown) {
    return shown.getDisplayType().hasModelProcessor ? shown.getRoot() : nullptr;
}

// Works without a setup too: `shown` is then null, and each use of it depends on a test that fails
// first.
void JwxModelSetupPanel::update() {
    const Setup* const shown = getSetup().get();
    const bool isEditable = canChangeModel(shown);
    // The condition takes a reference, so `isEditable` must be tested before it, and
    // canChangeModel must be false for null. A button whose main action doesn't exist stays
    // disabled.
    for (const CommandButton& command : commands)
        command.button->Enable(isEditable && command.isPossible(*shown) && findMainAction(command.action));

    const RCPtr<SetupItem> model = shown ? installedModelItem(*shown) : nullptr;
    const bool isEmbedded = model && hasEmbeddedModelFirmware(*shown);
    name->setText(model ? model->getString(VID_NAME) : translate("No model installed"));
    epk->setText(model ? model->getString(VID_EPK) : String());
    hash->setText(model ? model->getString(VID_IPC_HASH) : String());
    storage->setText(model ? translate(isEmbedded ? "Embedded in setup" : "Independent on display")
                           : String());
    erase->Enable(isEmbedded && isEditable);
    // Counts only firmware stored in the setup; a model with independent firmware shows 0.
    bytes->setText(quor::toString(isEmbedded ? model->getValueSize(VID_DATA) : 0));

    // A latched protection is still shown, but the check box is disabled and the label says
    // "Locked". Without a model, the box is clear and disabled and the label is empty.
    const bool isLatched = model && shown->isProtectionLatched();
    protection->SetValue(model && isCanPortProtected(*shown, modelCanPort));
    protection->Enable(model && !isLatched && isEditable);
    protectionStatus->SetLabel(model ? translate(isLatched ? "Locked" : "Editable") : String());

    // The lists depend on the display type and not on the model, so channels on the port are shown
    // even if no model is installed.
    const bool hasPort = shown && shown->getDisplayType().hasModelProcessor;
    received->show(hasPort ? channelsFromModel(*shown) : std::vector<String>());
    sent->show(hasPort ? channelsToModel(*shown) : std::vector<String>());
    Layout();
}

// A command may open dialogs or change the setup, and the panel may be gone when it returns, so
// the guard is tested before the panel is used again. The update also follows a command that
// failed, as runGuarded handles its exception.
void JwxModelSetupPanel::runAndUpdate(const std::function<void()>& command) {
    const quor::Guard self(this);
    runGuarded(this, command);
    if (self.isAlive()) updateNow();
}

void JwxModelSetupPanel::eraseFirmware() {
    // Holds the setup during the question, so it can't be destroyed and its address can't be
    // reused by another one before the comparison below.
    const std::shared_ptr<Setup> edited = getSetup();
    if (!mayWrite() || !hasEmbeddedModelFirmware(*edited)) return;
    const quor::Guard self(this);
    const int answer = AppMessageBox(
        translate("Erase the firmware embedded in this setup?\n\nThe model identity and IPC signals will be "
                  "retained. This setup will no longer override independently programmed model firmware."),
        wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, this);
    // The setup may have been switched while the question was open, and the answer applies only to
    // the one it was asked about. isAlive() must come before getSetup(), which uses the panel.
    if (answer != wxID_YES || !self.isAlive() || getSetup() != edited) return;
    runReported(this, translate("JWX Model Firmware Erasure Errors"), [&](auto& reporter) {
        return JwModelPackageLocal::eraseEmbeddedModelFirmware(*edited, reporter);
    });
}

void JwxModelSetupPanel::protect(bool isOn) {
    // Returning here changes nothing in the setup, and it also keeps the dereference below from
    // being reached without write access.
    if (!mayWrite()) return;
    runReported(this, translate("JWX Model Protection Errors"), [&](auto& reporter) {
        return JwModelPackageLocal::setProtection(*getSetup(), isOn, reporter);
    });
}
