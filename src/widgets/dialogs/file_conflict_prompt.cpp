#include "widgets/dialogs/file_conflict_prompt.h"

#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "widgets/dialogs/task_dialog.h"

namespace qwx::msgbox {

using quor::translate;

FileConflictPrompt::FileConflictPrompt(const quor::String& destination)
    : destinationPath(destination),
      copyPath(quor::makeUniqueFileName(destination)),
      caption(quor::product::title),
      mainInstruction(translate("The destination file already exists")),
      content(quor::fileName(destination)) {}

FileConflictAnswer showFileConflictPrompt(const FileConflictPrompt& prompt, wxWindow* parent,
                                          ConflictScope scope) {
    const quor::String copyName = quor::fileName(prompt.copyPath);
    TaskDialogDescription description{
        .title = prompt.caption,
        .icon = prompt.icon,
        .mainInstruction = prompt.mainInstruction,
        .content = prompt.content,
        .commandLinks = {{wxID_REPLACE, translate("Replace the file in the destination"),
                          DialogButton::Default, 0, prompt.replaceIcon,
                          translate("The existing file will be overwritten.")},
                         {wxID_COPY, translate("Keep both files"), DialogButton::Plain, 0,
                          prompt.keepBothIcon,
                          translate("The copied file will be called \"%0\".").arg(copyName)}},
        .buttons = {{wxID_CANCEL, translate("Cancel"), DialogButton::Plain, wxALIGN_CENTER}},
    };
    if (prompt.allowSkip) { // the default is then "Skip", and not "Replace"
        description.commandLinks.push_back(
            {wxID_IGNORE, translate("Skip this file"), DialogButton::Default, 0, prompt.skipIcon});
    }
    if (scope == ConflictScope::SeveralFiles) description.checkBoxLabel = translate("Apply to all conflicts");
    TaskDialog dialog(parent, description);
    const int choice = dialog.ShowModal();
    return {choice, dialog.isChecked()};
}

} // namespace qwx::msgbox
