#include "ecu/extension/function_templates.h"

#include <unordered_set>

#include "ecu/extension/name_patterns.h"
#include "framework/base/characters.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/parsers/reporter.h"

namespace quorcom::edx {

namespace {

// A limit for the number of instances isn't enough, as names can double their length with each instance.
constexpr size_t mostNameBytes = 1 << 20, mostTextBytes = 1 << 25;
// Matching long ids and names would take too long.
constexpr uint64_t mostMatchingSteps = 1 << 23, mostCaptureSteps = 1 << 26;

/// Creates instances, and counts the memory and the steps that they take.
class Instantiator {
  public:
    explicit Instantiator(const RecordList<FunctionTemplate>& templates) {
        for (const auto& body : templates) {
            NamePattern pattern(quor::decodeUtf8(body->id));
            const auto terminal = ids.add(pattern);
            byTerminal.insert_or_assign(terminal, Template{body.get(), std::move(pattern)});
        }
    }

    bool isExhausted() const {
        return count > mostTemplateInstances || nameBytes > mostNameBytes || textBytes > mostTextBytes ||
               ids.isExhausted() || captureSteps > mostCaptureSteps;
    }

    /// Returns null if no template matches the name.
    std::shared_ptr<const Function> instantiateTemplate(const std::string& name) {
        const std::wstring characters = quor::decodeUtf8(name);
        const auto terminal = ids.match(characters);
        if (!terminal) return nullptr;
        const NamePattern& pattern = byTerminal.at(*terminal).pattern;
        captureSteps += pattern.pieces().size() * characters.size();
        const auto taken = isExhausted() ? std::nullopt : pattern.capture(characters);
        if (!taken) return nullptr;
        ++count;
        nameBytes += name.size();
        groups = {name};
        for (const std::wstring_view group : *taken) groups.push_back(quor::encodeUtf8(group));
        const auto instance = std::make_shared<Function>(*byTerminal.at(*terminal).body);
        instance->id = name;
        fill(*instance);
        return instance;
    }

  private:
    struct Template {
        const Function* body;
        NamePattern pattern;
    };

    void fill(Function& function) {
        EnableCondition& condition = function.enableIf;
        for (std::string* const text : {&function.name, &function.comment, &function.help,
                                        &condition.expr.text, &condition.option.text})
            *text = replaced(*text);
        for (Names* const names : {&function.inputs, &function.outputs, &function.locals})
            for (std::string& name : *names) name = replaced(name);
        for (const auto list : {&NamedObjects::options, &NamedObjects::channels, &NamedObjects::tables,
                                &NamedObjects::maps, &NamedObjects::objects, &NamedObjects::functions}) {
            for (std::string& name : function.*list) name = replaced(name);
            for (const std::string& name : condition.exclude.*list) textBytes += sizeof name + name.size();
        }
    }

    std::string replaced(std::string_view text) {
        std::string result;
        textBytes += sizeof result;
        while (!text.empty() && !isExhausted()) {
            const auto [meaning, length] = pieceAt(text);
            result += meaning;
            textBytes += std::max(meaning.size(), length);
            text.remove_prefix(length);
        }
        return result;
    }

    /// Returns the replacement for the beginning of a text, and the length of that beginning.
    std::pair<std::string_view, size_t> pieceAt(std::string_view text) const {
        const auto unchanged = [&](size_t length) {
            return std::pair(text.substr(0, length), std::min(length, text.size()));
        };
        if (text[0] != '$' || text.size() == 1) return unchanged(text.find('$', 1));
        if (text[1] == '$') return {"$", 2};
        if (text[1] == '&') return {groups[0], 2};
        if (text[1] == '`' || text[1] == '\'') return {"", 2};
        if (!quor::isDigit(text[1])) return unchanged(1);
        const size_t length = text.size() > 2 && quor::isDigit(text[2]) ? 3 : 2;
        const auto group = size_t(length == 3 ? 10 * quor::digitValue(text[1]) + quor::digitValue(text[2])
                                              : quor::digitValue(text[1]));
        if (group == 0) return unchanged(length);
        return {group < groups.size() ? groups[group] : std::string_view(), length};
    }

    NamePatternSet ids{mostMatchingSteps};
    std::map<NamePatternSet::Terminal, Template> byTerminal;
    Names groups; ///< the name of the present instance, then what the wildcards have matched
    size_t count = 0, nameBytes = 0, textBytes = 0;
    uint64_t captureSteps = 0;
};

} // namespace

FunctionList instantiateTemplates(const RecordList<Function>& declared,
                                  const RecordList<FunctionTemplate>& templates,
                                  quor::parsers::Reporter& reporter) {
    FunctionList all(declared.begin(), declared.end());
    std::unordered_set<std::string_view> tried;
    for (const auto& function : all) tried.insert(function->id);
    Instantiator instantiator(templates);
    for (size_t next = 0; next < all.size(); ++next) {
        const Function& function = *all[next];
        for (const std::string& name : function.functions) {
            auto instance = tried.insert(name).second ? instantiator.instantiateTemplate(name) : nullptr;
            if (instantiator.isExhausted()) {
                const quor::String text =
                    quor::translate("EDX function template limit reached (%0)").arg(mostTemplateInstances);
                reporter.report({quor::parsers::Code::Internal, {}, text.toUtf8()});
                return all;
            }
            if (instance) all.push_back(std::move(instance));
        }
    }
    return all;
}

} // namespace quorcom::edx
