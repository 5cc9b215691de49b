#include "widgets/properties/string_policies.h"

#include "framework/base/translate.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/long_text_edit.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/windows/panel.h"

namespace quor {

wxWindow* StringPropertyPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                             long style) const {
    auto* const edit = new qwx::TextEdit(context.parent, {}, style);
    bindTextEdit(property, edit);
    return edit;
}

wxWindow* LongStringPropertyPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                                 long style) const {
    if (isReadOnly) style |= wxTE_READONLY;
    return isRichText ? createRichTextEdit(property, context.parent, style)
                      : createLongTextEdit(property, context.parent, style);
}

wxWindow* LongStringPropertyPolicy::createRichTextEdit(Property& property, wxWindow* parent,
                                                       long style) const {
    auto* const edit = new qwx::RichTextEdit(parent, {}, style | wxTE_MULTILINE);
    edit->SetMinSize({wxDefaultCoord, (edit->GetCharHeight() + 1) * lines});
    bindEditor(
        property, edit, edit->committed,
        [&property, edit, hasTip = showsToolTip] {
            const String text = property.getStringValue();
            if (hasTip) edit->SetToolTip(text);
            if (text != edit->text() || text.empty()) edit->setText(text);
        },
        [&property](const String& text) { property.setStringValue(text); });
    return edit;
}

wxWindow* LongStringPropertyPolicy::createLongTextEdit(Property& property, wxWindow* parent,
                                                       long style) const {
    auto* const edit = new qwx::LongTextEdit(parent, style);
    bindEditor(
        property, edit, edit->edit->committed,
        [&property, edit, hasTip = showsToolTip] {
            const String text = property.getStringValue();
            if (hasTip) edit->SetToolTip(text);
            edit->setText(text);
        },
        [&property](const String& text) { property.setStringValue(text); });
    return edit;
}

namespace {

/// A text that looks like a part of the window.
class ShownText final : public qwx::TextEdit {
  public:
    explicit ShownText(wxWindow* parent) : TextEdit(parent, {}, wxBORDER_NONE) {
        SetEditable(false);
        SetFont(GetFont().Bold());
    }

    void setMultiple() { setText(translate("{Multiple}")); }
};

} // namespace

wxWindow* ReadOnlyStringPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                             long) const {
    qwx::Panel* const panel = createInsetPanel(context.parent);
    auto* const text = new ShownText(panel);
    const auto takeColour = [panel, text] {
        for (wxWindow* const window : {static_cast<wxWindow*>(panel), static_cast<wxWindow*>(text)})
            window->SetBackgroundColour(panel->GetParent()->GetBackgroundColour());
    };
    takeColour();
    qwx::systemColoursChanged().connect(panel, takeColour);
    bindEditor(
        property, text, text->committed, [&property, text] { text->setText(property.getStringValue()); },
        [](const String&) {});
    placeInset(panel, text);
    return panel;
}

wxWindow* InfoTextPolicy::createEditor(Property& property, const PropertyEditorContext& context, long) const {
    constexpr int padding = 6;
    constexpr double dimmed = 0.3;
    auto* const label = new qwx::Label(context.parent, property.getStringValue());
    label->SetFont(label->GetFont().Italic().Scaled(0.9f));
    label->SetMinSize({wxDefaultCoord, label->GetCharHeight() + padding});
    const auto takeColour = [label] {
        label->SetForegroundColour(
            qwx::blendSystemColours(wxSYS_COLOUR_BTNTEXT, wxSYS_COLOUR_BTNFACE, dimmed));
    };
    takeColour();
    qwx::systemColoursChanged().connect(label, takeColour);
    return label;
}

template class Property2<String, StringPropertyPolicy>;
template class Property2<String, LongStringPropertyPolicy>;
template class Property2<String, ReadOnlyStringPolicy>;
template class Property2<String, InfoTextPolicy>;
template class Property2<String, FormatStringPropertyPolicy>;

} // namespace quor
