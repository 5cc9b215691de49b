#include "widgets/dialogs/file_name_property.h"

#include "framework/services/files.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

wxWindow* FilenamePolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                       long style) const {
    auto* const edit = new qwx::FileBrowseEdit(context.parent, "...", style);
    edit->options.message = title;
    edit->options.directory = directoryOf(initialPath);
    edit->options.defaultExtension = defaultExtension;
    edit->options.wildcard = wildcard;
    edit->options.style = dialogStyle;
    bindEditor(
        property, edit, edit->pathChanged, [&property, edit] { edit->setPath(property.getStringValue()); },
        [&property](const String& path) { property.setStringValue(path); });
    return edit;
}

template class Property2<String, FilenamePolicy>;

} // namespace quor
