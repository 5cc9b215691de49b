#include "framework/services/help_ids.h"

#include "framework/base/numbers.h"
#include "framework/base/resources.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/dom.h"
#include "framework/services/files.h"

namespace quor {

namespace {

void translateTexts(DomElement& element) {
    for (const auto& child : element.children()) {
        if (auto* text = child->asText()) text->text = translate(text->text).toUtf8();
    }
}

/// Returns the element's text without markup.
String plainText(const DomComposite& element) {
    String text;
    for (const auto& child : element.children()) {
        if (const auto* piece = child->asText()) {
            text += piece->text.c_str();
        } else if (const auto* section = child->asCDATA()) {
            text += section->text.c_str();
        } else if (const auto* inner = child->asElement()) {
            text += inner->name() == "br" ? String("\n") : plainText(*inner);
        }
    }
    return text;
}

HelpIdData readRecord(const DomElement& item, bool translated) {
    const auto key = item.attribute("id");
    if (!key) throw Exception("Help system parse error: <item> is missing id attibute");
    HelpIdData record{.key = std::string(*key)};
    for (const auto& child : item.children()) {
        auto* element = child->asElement();
        if (!element) continue;
        if (translated) translateTexts(*element);
        const std::string& name = element->name();
        if (name == "title") record.title = plainText(*element);
        if (name == "tip") record.tip = plainText(*element);
        if (name == "status") record.status = plainText(*element);
        if (name == "help") record.help = Dom::childrenToString(*element);
        if (name == "context") {
            const auto number = stringToUInt(plainText(*element));
            record.context = number ? static_cast<int>(*number) : -1;
        }
    }
    return record;
}

void fill(String& target, const String& text) {
    if (!text.isEmpty()) target = text;
}

} // namespace

HelpIdNotFoundException::HelpIdNotFoundException(std::string_view key)
    : Exception(translate("Help ID not found: %0").arg(String(key))) {}

const HelpIdData* HelpIdRegistry::find(std::string_view key) const {
    const auto found = all.find(key);
    return found == all.end() ? nullptr : &found->second;
}

const HelpIdData& HelpIdRegistry::get(std::string_view key) const {
    const auto* record = find(key);
    if (!record) throw HelpIdNotFoundException(key);
    return *record;
}

void HelpIdRegistry::merge(const HelpIdData& record) {
    auto& known = all.try_emplace(record.key, HelpIdData{.key = record.key}).first->second;
    fill(known.title, record.title);
    fill(known.tip, record.tip);
    fill(known.status, record.status);
    fill(known.help, record.help);
    if (record.context >= 0) known.context = record.context;
}

void HelpIdRegistry::readXml(std::string_view document) {
    const RCPtr<Dom> dom = new Dom;
    if (const auto result = dom->parse(document); !result) {
        throw Exception(
            translate("Failed to parse help xml line %0 col %1").arg(result.line).arg(result.column));
    }
    const auto* resources = dom->root().findElement("resources");
    if (!resources) throw Exception(translate("Failed to parse help xml: resources section not found"));
    const auto translated = resources->attribute("translate");
    const bool isTranslated = !translated || stringToBool(String(*translated)).value_or(true);
    for (const auto& child : resources->children()) {
        const auto* item = child->asElement();
        if (item && item->name() == "item") merge(readRecord(*item, isTranslated));
    }
}

void HelpIdRegistry::readOptionalFile(const String& path) {
    quor::readOptionalFile(path, [&] { readXml(readFileBytes(path)); });
}

HelpIdRegistry& helpIdRegistry() {
    static HelpIdRegistry* const registry = [] {
        auto* made = new HelpIdRegistry; // never destroyed, since windows use it until the end
        for (const auto name : resourceNames("help/")) made->readXml(loadResource(name).value());
        return made;
    }();
    return *registry;
}

} // namespace quor
