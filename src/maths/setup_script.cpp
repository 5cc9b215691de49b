#include "maths/setup_script.h"

#include <algorithm>

#include "maths/ast_builder.h"

namespace qtr {

namespace {

/// The input that a name in a script stands for, from 0 on.
size_t inputOf(const MathTokenRecord& record) {
    const std::string text = record.text.toUtf8();
    constexpr std::string_view letters = "xyzw";
    return text[0] == '$' ? std::stoul(text.substr(1)) - 1 : letters.find(char(text[0] | 0x20));
}

} // namespace

quor::String quoteChannelName(const quor::String& name) {
    std::string quoted = "'";
    for (const char character : name.toUtf8()) {
        if (character == '\'' || character == '\\') quoted += '\\';
        quoted += character;
    }
    return quoted + "'";
}

SetupScript parseSetupScript(const quor::String& script, ChannelNames channelNames) {
    SetupScript parsed;
    parsed.formula.allowsChannelNames = channelNames == ChannelNames::Allowed;
    VelmoraMath::AstBuilder builder(parsed.formula);
    parsed.result = parseMathScript(script, builder, &parsed.names);
    parsed.formula.finish();
    if (parsed.result.ok && !parsed.formula.errors().empty()) parsed.result = parsed.formula.errors().front();
    return parsed;
}

quor::String nameScriptInputs(const quor::String& script, const quor::StringList& channelNames) {
    SetupScript parsed = parseSetupScript(script, ChannelNames::Allowed);
    std::string text = script.toUtf8();
    std::ranges::sort(parsed.names, std::ranges::greater(),
                      [](const MathTokenRecord& record) { return record.place.offset; });
    for (const MathTokenRecord& record : parsed.names) {
        if (record.kind != MathOp::PushInputVariable) continue;
        const size_t input = inputOf(record);
        if (input >= channelNames.size() || channelNames[input].empty()) continue;
        text.replace(size_t(record.place.offset), size_t(record.place.length),
                     quoteChannelName(channelNames[input]).toUtf8());
    }
    return text;
}

} // namespace qtr
