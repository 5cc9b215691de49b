/*
 * Edits the script of a maths channel, checks it during typing and offers a picker for each input.
 * refresh() loads the stored script, then enableScript() and check() bring the controls in line
 * with it. Typing only starts a timer for check(); the text is stored by apply(), which runs from
 * the button or when editing ends, or along with a newly picked input. check() hands its result to
 * showInputs(), which rebuilds the rows if the set of inputs differs. `loadedChannel` and
 * `loadedScript` hold what was last read from the setup, and comparing them with the editor shows
 * whether something was typed.
 */
#include "features/channels/editor/channel_editor_page_math.h"

#include <ranges>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/units/unit_system.h"
#include "maths/built_in_functions.h"
#include "maths/math_script_panel.h"
#include "maths/setup_script.h"
#include "setup/channels/log_sources.h"
#include "setup/channels/setup_maths_info.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"
#include "setup/sensors/maths_sensor.h"
#include "widgets/actions/action.h"
#include "widgets/actions/aui_tool_bar.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/icon_sources.h"
#include "widgets/popups/scrolled_menu.h"
#include "widgets/windows/destroy_later.h"

using quor::String;
using quor::translate;
using qwx::SizerChain;

namespace {

// The first text of a pair is translated for the tool, while the second goes into the script as it
// stands.
constexpr std::pair<const char*, const char*> insertedOperators[] = {
    {"Input 1", "$1"},     {"Input 2", "$2"},
    {"Input 3", "$3"},     {"Plus", "+"},
    {"Minus", "-"},        {"Divide", "/"},
    {"Multiply", "*"},     {"Exponentiate", "**"},
    {"Less Than", "<"},    {"Less Than Or Equal", "<="},
    {"Greater Than", ">"}, {"Greater Than Or Equal", ">="},
    {"Equal", "=="},       {"Not Equal", "!="},
    {"Logical AND", "&&"}, {"Logical OR", "||"},
    {"Logical NOT", "!"},
};

/// Returns an icon that shows a short text. It is narrow, so that all icons fit in one row.
qwx::Icon iconOfText(const wxWindow& window, const String& text) {
    constexpr int side = 16, leastWidth = 10;
    // The text is scaled from the height of the window's font to 16. With a height of 20, a text
    // 30 wide gives 30 * 16 / 20 = 24, and one 8 wide gives 6, which is raised to 10.
    const int width = std::max(leastWidth, window.GetTextExtent(text).x * side / window.GetCharHeight());
    return qwx::Icon(std::make_shared<qwx::IconSourceText>(text, wxSize(width, side), side));
}

/// Returns the missing channel that the user had picked for an input.
std::optional<LostChannel> findLostInput(SetupItem& channel, const std::vector<unsigned>& reads,
                                         unsigned input) {
    // The item kept for this input is asked first. Only if it names no lost channel does the
    // search go on through the inputs that the stored script reads.
    const quor::RCPtr<SetupItem> picked = channel.itemAt(TID_CHANNEL, input);
    if (auto lost = picked ? findLostChannel(*picked, RID_INPUT) : std::nullopt) return lost;
    const auto place = std::ranges::find(reads, input);
    if (place == reads.end()) return std::nullopt;
    // The id is the input's place among the reads, counted from 1. With reads {0, 2}, input 2 has
    // place 1 and so the id 2.
    return findLostChannel(channel, uint16_t(place - reads.begin() + 1));
}

} // namespace

ChannelEditorPageMath::ChannelEditorPageMath(wxWindow* parent)
    : ChannelEditorPage(parent),
      toolBar(new qwx::AuiToolBar(this)),
      code(controls.make<qtr::MathScriptPanel>("code")),
      applyButton(controls.make<qwx::Button>("apply")),
      status(controls.make<qwx::IconLabel>("scriptStatus", FindThemedPng("tick"), translate("No Errors"))),
      inputTable(controls.form().build()) {
    addInsertActions();
    layOut();
    checkTimer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { check(); });
    // A running timer isn't started again, so the check comes about half a second after the first
    // change, even if the user keeps typing.
    code->editor->textChanged.connect(this, [this] {
        constexpr int delayMs = 500;
        if (!checkTimer.IsRunning()) checkTimer.StartOnce(delayMs);
    });
    code->editor->editFinished.connect(this, &ChannelEditorPageMath::applyIfTyped);
}

ChannelEditorPageMath::~ChannelEditorPageMath() {
    // The code panel is a child window and outlives the members of this page. It must let go of
    // `mathInfo` and of the handlers before they are gone.
    code->editor->editFinished.disconnect(this);
    code->editor->textChanged.disconnect(this);
    code->setMathInfoProvider(nullptr);
}

void ChannelEditorPageMath::layOut() {
    applyButton->clicked.connect(this, &ChannelEditorPageMath::apply);
    // A least width of 0 lets the splitter make this pane narrower than the tool bar or a long
    // status text.
    toolBar->SetMinSize({0, std::max(24, toolBar->GetBestSize().y)});
    code->SetMinSize({0, 80});
    status->SetMinSize({0, -1});
    auto script = SizerChain::vertical();
    script.add(toolBar, 0, wxEXPAND).add(code, 1, wxEXPAND);
    script.add(SizerChain::horizontal().add(applyButton).add(status, 1, wxALIGN_CENTRE_VERTICAL), 0,
               wxEXPAND);
    auto inputs = SizerChain::vertical();
    inputs.add(controls.divider("inputsLabel"), 0, wxEXPAND).add(inputTable, 0, wxEXPAND).addSpacer(0, 1);
    wxSizer* const column =
        controls.split("splitter/editor", script.build(), inputs.build(), qwx::SplitDirection::Stacked, 80);
    wxSizer* const panes =
        controls.sized("splitter/main", column, qwx::SplitDirection::SideBySide, controls.widthOfColumns(4));
    controls.setContent(
        SizerChain::vertical().add(controls.divider("box"), 0, wxEXPAND).add(panes, 1, wxEXPAND));
}

// ---- Inserting

void ChannelEditorPageMath::addInsertActions() {
    for (const auto& [english, sign] : insertedOperators) {
        const String label = translate(english);
        addAction(label, translate("Insert Operator: %0").arg(label), iconOfText(*this, sign),
                  [this, text = String(sign) + " "](const wxRect&) { insert(text); });
    }
    addAction(translate("Constant"), translate("Insert Constant"), iconOfText(*this, "π"),
              [this](const wxRect& tool) { offerConstants(tool); });
    addAction(translate("Function"), translate("Insert Function"), iconOfText(*this, "f(x)"),
              [this](const wxRect& tool) { offerFunctions(tool); });
    addAction(translate("Channel"), translate("Insert Channel"), FindThemedPng("channels"),
              [this](const wxRect& tool) { offerChannels(tool); });
    // Realize() has to follow the last tool, as it lays out the tools added so far.
    toolBar->Realize();
}

void ChannelEditorPageMath::addAction(const String& label, const String& tip, const qwx::Icon& icon,
                                      std::function<void(const wxRect& tool)> run) {
    // Each action has its own allocation, so its address stays the same when the vector grows.
    qwx::Action& action = *actions.emplace_back(std::make_unique<qwx::Action>());
    action.configure(this, label, tip, icon);
    action.triggered.connect(
        this, [run = std::move(run)](bool, qwx::ActionEventArgs& event) { run(event.toolRect); });
    action.addTo(*toolBar);
}

void ChannelEditorPageMath::offerConstants(const wxRect& tool) {
    qwx::MenuPopup menu;
    // The handlers keep references to the constants, so the list must outlive the menu.
    for (const qtr::MathConstant& constant : qtr::builtInConstants())
        menu.append(constant.name, [this, &constant] { insert(constant.name + " "); });
    toolBar->PopupMenu(&menu, tool.GetBottomLeft());
}

void ChannelEditorPageMath::offerFunctions(const wxRect& tool) {
    qwx::MenuPopup menu;
    const auto functions = qtr::deviceFunctions();
    for (const qtr::MathFunctionPtr& function : functions->rows()) {
        String rest;
        // The loop starts at 1, as one argument needs no comma. Three arguments give ", , ", and
        // the caret ends up in front of them, where the first argument belongs.
        for (int argument = 1; argument < function->argumentCount; ++argument) rest += ", ";
        menu.append(function->signature,
                    [this, function, rest] { insert(function->name + "(", rest + ") "); });
    }
    toolBar->PopupMenu(&menu, tool.GetBottomLeft());
}

void ChannelEditorPageMath::offerChannels(const wxRect& tool) {
    // Without a maths channel there is no setup to take names from.
    if (!mathInfo) return;
    constexpr int mostRows = 16;
    code->editor->SetFocus(); // the menu receives its keys through the window with the focus
    // The menu deletes itself when it closes, so the pointer mustn't be kept or deleted here.
    auto* const menu = new qwx::ScrolledMenu(this);
    menu->setDestroyOnClose();
    const wxBitmap icon = FindThemedPng("channels").getBitmap(this);
    // `info` ends with this method, so each handler below takes a copy of its name.
    const auto info = mathInfo->getMathInfo();
    for (const qtr::MathInfo::Channel& offered : info->channels)
        menu->addItem(offered.name, icon,
                      [this, name = offered.name] { insert(qtr::quoteChannelName(name) + " "); });
    menu->popup({toolBar->ClientToScreen(tool.GetPosition()), tool.GetSize()}, mostRows);
}

void ChannelEditorPageMath::insert(const String& beforeCaret, const String& behindCaret) {
    code->insertAtCaret(beforeCaret);
    // InsertText() doesn't move a caret that stands at the insertion point. After "f(" and ") "
    // the caret is thus between the brackets.
    code->editor->InsertText(code->editor->GetCurrentPos(), behindCaret);
    code->editor->SetFocus();
}

// ---- Showing

void ChannelEditorPageMath::refresh() {
    const auto sensor = sensorItem();
    // For a sensor of another type the item is null, which empties the editor and disables it.
    const auto item = sensor && sensor->getTid() == TID_MATHS ? channelItem() : nullptr;
    followChannelsOf(item ? &item->getSetup() : nullptr);
    const String stored = item ? getMathScript(sensor.get()) : String();
    const bool isAnother = item != loadedChannel;
    // Typed text survives a refresh that brings nothing new: with "$1" stored and "$1 + 2" in the
    // editor, the same channel with the same "$1" leaves the editor alone. After apply() the
    // stored text equals the editor's, so the text isn't set again either.
    if ((isAnother || stored != loadedScript) && stored != script()) code->editor->showText(stored);
    // Otherwise an undo could bring the script of the former channel into this one.
    if (isAnother) code->editor->EmptyUndoBuffer();
    // Both fields must be set before enableScript() and check(), which read them.
    loadedChannel = item;
    loadedScript = stored;

    toolBar->Show(item && !item->isPredefined());
    enableScript();
    check();
}

void ChannelEditorPageMath::setConversionEditable(bool isEditable) {
    isScriptEditable = isEditable;
    enableScript();
}

void ChannelEditorPageMath::enableScript() {
    // A predefined channel locks only the code here, since its tool bar is hidden by refresh() and
    // apply() returns early for it.
    const bool isOwn = loadedChannel && !loadedChannel->isPredefined();
    code->Enable(isOwn && isScriptEditable);
    applyButton->Enable(isScriptEditable);
    toolBar->Enable(isScriptEditable);
}

void ChannelEditorPageMath::followChannelsOf(Setup* newSetup) {
    // The second test matters if the former setup has been deleted: lock() then gives null, just
    // like a null `newSetup`, although `mathInfo` still exists and has to go.
    if (setup.lock().get() == newSetup && bool(mathInfo) == bool(newSetup)) return;
    // The panel holds a plain pointer to `mathInfo`, so it's released before the object is
    // replaced.
    code->setMathInfoProvider(nullptr);
    setup = newSetup ? newSetup->weak_from_this() : std::weak_ptr<Setup>();
    mathInfo = newSetup ? std::make_unique<SetupMathInfo>(*newSetup) : nullptr;
    code->setMathInfoProvider(mathInfo.get());
}

String ChannelEditorPageMath::script() const {
    return code->editor->GetText();
}

void ChannelEditorPageMath::check() {
    // A direct call makes a waiting check needless.
    checkTimer.Stop();
    const bool hasChannel = loadedChannel && loadedChannel->isValid();
    const MathScriptCheck checked =
        hasChannel ? MathsChannel(*loadedChannel).check(script()) : MathScriptCheck();
    code->setFunctionHints(checked.names);
    // A warning is looked for only in a script that passes the check, so it can't hide an error.
    const String ignored = checked.isOk() && hasChannel ? qtr::warningOfScript(script()) : String();
    const bool isWarning = checked.waitsForApply || !ignored.empty();
    status->setIcon(FindThemedPng(isWarning ? "warning" : checked.isOk() ? "tick" : "cross"));
    // Without the escape, an "&" in the text would be taken for the mark of a shortcut key.
    status->SetLabel(wxControl::EscapeMnemonics(ignored.empty() ? checked.statusText() : ignored));
    status->SetToolTip(checked.details());
    // The mouse meets the icon or the text rather than the label around them, so the children need
    // the tip too.
    for (wxWindow* const part : status->GetChildren()) part->SetToolTip(checked.details());
    showInputs(checked);
    Layout();
}

void ChannelEditorPageMath::showInputs(const MathScriptCheck& checked) {
    // Setting a picker's channel can emit its signal, and the flag stops the handler from writing
    // that back to the setup.
    const quor::ValueScope showing(isShowingInputs, true);
    // The reads belong to the text in the editor. They match the stored links only while that text
    // is the stored script, so otherwise none are used.
    const std::vector<unsigned> storedReads =
        script() == loadedScript ? checked.reads : std::vector<unsigned>();
    // Only the numbers of the inputs are compared, so the rows stay while the user edits other
    // parts of the script.
    if (!std::ranges::equal(std::views::keys(rows), std::views::keys(checked.inputs))) layOutInputs(checked);
    for (const auto& [index, input] : checked.inputs) {
        const InputRow& row = rows.at(index);
        // The script gives a channel name that isn't found. The error then takes the picker's
        // place.
        const bool isMissing = !input.name.empty() && !input.channel;
        UnifiedChannel* const source = unifiedChannelOfItem(input.channel);
        if (!source)
            row.picker->setChannel(nullptr, findLostInput(*loadedChannel, storedReads, index));
        else if (row.picker->channel() != source)
            row.picker->setChannel(source);
        // A channel can't be picked as its own input.
        row.picker->setExcludedChannel(channel());
        row.picker->Show(!isMissing);
        // An input with a name gets its channel from the script text, so its picker only shows it.
        row.picker->Enable(input.name.empty());
        row.label->Enable(input.name.empty());
        row.units->showUnits(loadedChannel->getSetup(), input.units);
        row.error->SetLabel(
            wxControl::EscapeMnemonics(translate("Missing channel '%0'").arg(input.name).text()));
        row.error->Show(isMissing);
    }
}

void ChannelEditorPageMath::layOutInputs(const MathScriptCheck& checked) {
    // Clear() removes the nested sizers but doesn't delete the windows, so the rows that stay can
    // be added again below.
    inputTable->Clear();
    std::erase_if(rows, [&](const auto& entry) {
        if (checked.inputs.contains(entry.first)) return false;
        // The picker isn't deleted at once, as it may be emitting its signal.
        const InputRow& row = entry.second;
        // Until it's deleted, the picker must neither call this page nor use the model of the
        // setup.
        row.picker->channelChanged.disconnect(this);
        row.picker->setModel(nullptr);
        for (wxWindow* const window :
             std::initializer_list<wxWindow*>{row.label, row.picker, row.units, row.error}) {
            window->Hide();
            qwx::destroyLater(window);
        }
        return true;
    });
    // Old and new rows are added together, so the table follows the order of the inputs.
    for (const unsigned index : std::views::keys(checked.inputs)) {
        if (!rows.contains(index)) rows.emplace(index, createRow(index));
        const InputRow& row = rows.at(index);
        inputTable->Add(row.label, 0, wxALIGN_CENTRE_VERTICAL);
        auto input = SizerChain::horizontal();
        input.add(row.picker, 1).add(row.units, 0, wxALIGN_CENTRE_VERTICAL).add(row.error, 1, wxEXPAND);
        inputTable->Add(input.build(), 0, wxEXPAND);
    }
}

ChannelEditorPageMath::InputRow ChannelEditorPageMath::createRow(unsigned input) {
    // Inputs count from 0 in the code and from 1 in the script, so input 0 is shown as "Input $1".
    const InputRow row{new qwx::Label(this, translate("Input $%1").arg(input + 1)),
                       new ChannelPicker(this, 0, wxBORDER_THEME), new KeptUnitsLabel(this),
                       new qwx::IconLabel(this, FindThemedPng("error"), translate("Error"))};
    row.units->SetToolTip(
        translate("The script still takes the input in these units. Click \"Apply\" to take it in the units "
                  "that its channel shows now."));
    row.picker->setModel(
        loadedChannel->getSetup().part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric));
    row.picker->channelChanged.connect(this, [this, input](UnifiedChannel* picked) {
        if (isShowingInputs) return;
        // One picked entry can stand for several channels, and its first numeric one becomes the
        // input. No pick passes null.
        const SetupChannel* const member = picked ? picked->firstMatching(ChannelFlag::Numeric) : nullptr;
        write("Changed Maths Channel Input", [&] {
            keepLogged(channelItem(), [&] {
                // The text in the editor is passed on, not the stored script, so the input is set
                // on what the user sees.
                MathsChannel(*channelItem()).setInput(script(), input, member ? member->item() : nullptr);
            });
        });
    });
    return row;
}

// ---- Storing

void ChannelEditorPageMath::apply() {
    if (!loadedChannel || loadedChannel->isPredefined()) return;
    // The write can lead to the deletion of this page, so the guard is asked before the page is
    // used again.
    const quor::Guard self(this);
    write("Changed Maths Script",
          [this] { keepLogged(channelItem(), [this] { MathsChannel(*channelItem()).apply(script()); }); });
    // Refreshes at once, so that an undo right after this restores the text.
    if (self.isAlive()) refreshIfPending();
}

void ChannelEditorPageMath::applyIfTyped() {
    // Editing can end without a change, and then no step is made.
    if (loadedChannel && script() != loadedScript) apply();
}
