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
    auto* const edit = takeEditor<qwx::TextEdit>(context, String(), style);
    showNumberKind(property, *edit, kind);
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

/// Shows a text that looks like a part of the window.
class ShownText final : public qwx::Panel {
  public:
    explicit ShownText(wxWindow* parent)
        : Panel(parent, wxBORDER_NONE | wxTAB_TRAVERSAL), edit(new qwx::TextEdit(this, {}, wxBORDER_NONE)) {
        edit->SetEditable(false);
        edit->SetFont(edit->GetFont().Bold());
        takeColour();
        qwx::systemColoursChanged().connect(this, &ShownText::takeColour);
        placeInset(this, edit);
    }

    void setText(const String& text) {
        edit->setText(text);
        edit->SetToolTip(text); // the row may be too narrow for the text
    }
    void setMultiple() { setText(translate("{Multiple}")); }

  private:
    void takeColour() {
        SetBackgroundColour(GetParent()->GetBackgroundColour());
        edit->SetBackgroundColour(GetParent()->GetBackgroundColour());
    }

    qwx::TextEdit* const edit;
};

} // namespace

wxWindow* ReadOnlyStringPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                             long) const {
    auto* const text = takeEditor<ShownText>(context);
    followProperty(property, text, [&property, text] { text->setText(property.getStringValue()); });
    return text;
}

wxWindow* InfoTextPolicy::createEditor(Property& property, const PropertyEditorContext& context, long) const {
    constexpr int padding = 6;
    constexpr double dimmed = 0.3;
    if (auto* const former = dynamic_cast<qwx::Label*>(context.former)) {
        former->SetLabel(property.getStringValue());
        return former;
    }
    auto* const label = takeEditor<qwx::Label>(context, property.getStringValue());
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
