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
    textBox().revert(); // otherwise a typed name would stay after Ctrl+S
}

void TagPicker::popup() {
    clear(); // otherwise the typed text would be added when the dialog gets the focus
    TagsDefinitionsDialog dialog(GetParent(), setup);
    dialog.tagChosen.connect(&dialog, [&dialog] { dialog.accept(); });
    const quor::Guard self(this);
    const bool isAccepted = dialog.ShowModal() == wxID_OK;
    if (!isAccepted || !self.isAlive()) return;
    clear();
    tagsPicked.emit(dialog.selectedNames());
}
