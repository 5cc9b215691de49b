#pragma once

#include "setup/panels/app_panel.h"

class SetupItem;

namespace qwx {
class Button;
class LabelSelectable;
class RichTextEdit;
class SizerChain;
} // namespace qwx

/// The page that shows what a locked setup contains, and from which file it was made. With the password, that
/// file can be extracted.
class FileInfoTab final : public AppPanel {
  public:
    explicit FileInfoTab(wxWindow* parent);

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

  private:
    struct Field {
        qwx::LabelSelectable* window;
        std::function<quor::String(const SetupItem* binary, const SetupItem* source)> read;
    };

    void addHeading(qwx::SizerChain& column, const char* key);
    qwx::LabelSelectable* addLabel(qwx::SizerChain& table, const std::string& key, decltype(Field::read) read,
                                   bool isBold = false);
    void addBinarySection(qwx::SizerChain& column);
    void addSourceSection(qwx::SizerChain& column);

    quor::RCPtr<SetupItem> binaryItem() const;
    quor::RCPtr<SetupItem> sourceItem() const;
    void explore();
    void extract();

    std::vector<Field> fields;
    std::vector<wxWindow*> labels;
    qwx::Button* exploreButton = nullptr;
    qwx::Button* extractButton = nullptr;
    qwx::RichTextEdit* notes = nullptr;
};
