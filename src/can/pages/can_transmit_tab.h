#pragma once

#include "can/pages/can_page.h"
#include "can/transmit/can_transmit_msg.h"

class CanMessageView;
class CanTransmitModel;
class CanTransmitSignalsModel;
class ColumnChoiceMenu;
class ImportCanTxDialog;
class ItemForm;

namespace qwx {
class Button;
}

/// The page "CAN Transmit". It lists the messages that the display sends on a port. The signals of the
/// selected message are shown in a table and in a picture of the frame, and selected signals in a form.
class CanTransmitTab final : public CanPage {
  public:
    struct Buttons {
        qwx::Button* importDbc;
        qwx::Button* exportDbc;
        qwx::Button* importMessages;
        qwx::Button* clearPort;
        qwx::Button* addGps;
        qwx::Button* importSignals;
        qwx::Button* configure;
    };

    explicit CanTransmitTab(wxWindow* parent);
    ~CanTransmitTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Selects a message or a signal.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    /// Selects a message and its port. Returns false if the message isn't listed.
    bool selectMessage(const CanTransmitMsg& message);
    /// The first of the selected messages or signals.
    CanTransmitMsg currentMessage() const;
    CanTransmitSignal currentSignal() const;

    ItemTable& messageTable() const { return *messages; }
    ItemTable& signalTable() const { return *signals; }
    ItemForm& form() const { return *signalForm; }
    CanMessageView& frameView() const { return *view; }
    const Buttons& buttons() const { return commands; }

  private:
    wxWindow* createMessagePane(wxWindow* parent);
    void createMessageTable(wxWindow* parent);
    wxWindow* createFramePane(wxWindow* parent);
    wxWindow* createSignalPane(wxWindow* parent);
    /// Creates a button. Its command only runs if the port may be edited, and its errors are shown.
    qwx::Button* createButton(wxWindow* parent, const char* icon, std::function<void()> command);

    void prepareTables() override;
    void updateControls() override;
    void updateMessageColumns();
    void showMessage();
    void showSignals();
    void enableSignalCommands();
    bool canEditMessage() const;

    SetupItems addMessage();
    void importDbc();
    void exportDbc();
    void clearPort();
    void addGpsiPreset();
    void importChannels(const CanTransmitMsg& target);
    SetupItems addSignals();
    void configureCounterOrCrc();
    quor::String stepOnPort(const char* text) const;

    CanTransmitModel* messageModel = nullptr;
    CanTransmitSignalsModel* signalModel = nullptr;
    ItemTable* messages = nullptr;
    ItemTable* signals = nullptr;
    ItemForm* signalForm = nullptr;
    CanMessageView* view = nullptr;
    wxWindow* hiddenNotice = nullptr;
    Buttons commands{};
    std::unique_ptr<ColumnChoiceMenu> columns;
    quor::GuardedPtr<ImportCanTxDialog> importDialog;

    std::vector<quor::SignalConnection> selectionLinks;
    CanTransmitFormat columnFormat = CanTransmitFormat::ByteAligned;
    int formLastPosition = 0; // the greatest position that the form accepts
};
