#include "widgets/graphics/variant_graphics.h"

#include <concepts>
#include <memory>

namespace qwx {

namespace {

using quor::Variant;

template <class Content>
class Held final : public quor::VariantObject {
  public:
    explicit Held(const Content& content) : content(content) {}

    bool equals(const VariantObject& other) const override {
        if constexpr (std::same_as<Content, wxFont>) {
            const auto* const font = dynamic_cast<const Held*>(&other);
            return font && font->content == content;
        }
        return false;
    }

    const Content content;
};

template <class Content>
Variant hold(Variant::Type type, const Content& content) {
    return Variant::object(type, std::make_shared<Held<Content>>(content));
}

template <class Content>
Content contentOf(const Variant& value) {
    const auto held = std::dynamic_pointer_cast<const Held<Content>>(value.object());
    return held ? held->content : Content();
}

} // namespace

Variant toVariant(const wxBitmap& bitmap) {
    return hold(Variant::Type::Bitmap, bitmap);
}

Variant toVariant(const wxFont& font) {
    return hold(Variant::Type::Font, font);
}

Variant toVariant(const Icon& icon) {
    return hold(Variant::Type::Icon, icon);
}

wxBitmap toBitmap(const Variant& value) {
    return contentOf<wxBitmap>(value);
}

wxFont toFont(const Variant& value) {
    return contentOf<wxFont>(value);
}

Icon toIcon(const Variant& value) {
    return value.type() == Variant::Type::Bitmap ? Icon(toBitmap(value)) : contentOf<Icon>(value);
}

} // namespace qwx
