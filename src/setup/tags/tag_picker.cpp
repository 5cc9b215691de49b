#include "setup/tags/tag_picker.h"

#include "framework/base/translate.h"
#include "setup/tags/tag_definitions_model.h"
#include "setup/tags/tags_definitions_dialog.h"
#include "widgets/inputs/text_edit.h"

TagPicker::TagPicker(wxWindow* parent, Setup& setup) : AbstractModelGridPicker(parent), setup(setup) {
    textBox().SetHint(quor::translate("Add Tag..."));
    setModel(&getTagDefinitionsModel(setup));
}

void TagPicker::clear() {
    setIndexQuietly({});
    textBox().setText({});
    textBox().revert(); // else a name that Ctrl+S has taken would stay as typed
}

void TagPicker::popup() {
    clear(); // or what is typed would be taken when the dialog gets the keyboard
    TagsDefinitionsDialog dialog(GetParent(), setup);
    dialog.tagChosen.connect(&dialog, [&dialog] { dialog.accept(); });
    const quor::Guard self(this);
    const bool isAccepted = dialog.ShowModal() == wxID_OK;
    if (!isAccepted || !self.isAlive()) return;
    clear();
    tagsPicked.emit(dialog.selectedNames());
}
