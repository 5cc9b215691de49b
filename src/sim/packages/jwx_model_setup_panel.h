#pragma once

#include <functional>
#include <memory>

#include "framework/models/settings_properties.h"
#include "setup/panels/setup_panel.h"

namespace qwx {
class Button;
class CheckBox;
class Label;
class SizerChain;
class TextEdit;
} // namespace qwx

/// The page "JWX Model". It shows which model the setup has, and the channels that are sent to the model and
/// received from it.
class JwxModelSetupPanel final : public SetupPanel {
  public:
    explicit JwxModelSetupPanel(wxWindow* parent);
    ~JwxModelSetupPanel() override;

  private:
    class SignalList;
    /// A button that runs a command of the main window.
    struct CommandButton {
        qwx::Button* button;
        const char* action;
        bool (*isPossible)(const Setup& setup);
    };

    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void update() override;

    qwx::Button* createCommandButton(const char* key, const char* icon, const char* action,
                                     bool (*isPossible)(const Setup&) = nullptr);
    qwx::SizerChain createCommands();
    qwx::SizerChain createFacts();
    void runAndUpdate(const std::function<void()>& command);
    void eraseFirmware();
    void protect(bool isOn);

    std::vector<CommandButton> commands;
    qwx::TextEdit *name = nullptr, *epk = nullptr, *hash = nullptr, *storage = nullptr, *bytes = nullptr;
    qwx::Button* erase = nullptr;
    qwx::CheckBox* protection = nullptr;
    qwx::Label* protectionStatus = nullptr;
    std::unique_ptr<SignalList> received, sent;
    quor::SettingsProperties settings;
};
