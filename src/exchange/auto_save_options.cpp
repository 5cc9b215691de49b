/*
 * Keeps four preferences in the settings, each under its own key. Three are enums that are stored
 * as text: their getters go through readChoice and their setters through writeChoice, and both
 * take the spelling from the EnumTraits defined here. The fourth is a plain bool.
 */
#include "exchange/auto_save_options.h"

#include "widgets/windows/app.h"

namespace {

// The keys, like the texts in the traits below, end up in stored settings. If one is changed,
// choices that were saved before are no longer recognized.
constexpr const char* whenKey = "auto_save_locked_setup";
constexpr const char* namingKey = "auto_save_locked_setup_naming";
constexpr const char* overwriteKey = "auto_save_locked_setup_overwrite";
constexpr const char* embedFilenameKey = "auto_save_locked_setup_embed_filename";

template <class Choice>
Choice readChoice(const quor::ISettings& settings, const char* key) {
    // A missing key gives an empty text, which equals none of the names below, so the result is
    // then up to fromString.
    return quor::EnumTraits<Choice>::instance().fromString(settings.getValue(key, quor::String()).toString());
}

template <class Choice>
void writeChoice(quor::ISettings& settings, const char* key, Choice choice) {
    settings.setValue(key, quor::EnumTraits<Choice>::instance().toString(choice));
}

} // namespace

template <>
const quor::EnumTraits<AutoSaveLockedSetup>& quor::EnumTraits<AutoSaveLockedSetup>::instance() {
    using enum AutoSaveLockedSetup;
    static const EnumTraits traits(
        Never, {{Never, "Never"}, {OnSave, "OnSave"}, {WhenProgramming, "WhenProgramming"}});
    return traits;
}

template <>
const quor::EnumTraits<AutoSaveLockedSetupNaming>& quor::EnumTraits<AutoSaveLockedSetupNaming>::instance() {
    using enum AutoSaveLockedSetupNaming;
    static const EnumTraits traits(
        MatchSetup, {{MatchSetup, "MatchSetup"}, {MD5, "MD5"}, {MatchSetupDotMD5, "MatchSetupDotMD5"}});
    return traits;
}

template <>
const quor::EnumTraits<OverwriteAutoSave>& quor::EnumTraits<OverwriteAutoSave>::instance() {
    using enum OverwriteAutoSave;
    // "Never" is also a text of AutoSaveLockedSetup. The two can't be confused, as each enum has a
    // key of its own.
    static const EnumTraits traits(
        AlwaysAsk, {{AlwaysAsk, "AlwaysAsk"}, {AlwaysOverwrite, "AlwaysOverwrite"}, {Never, "Never"}});
    return traits;
}

AutoSaveLockedSetup autoSaveLockedSetup(const quor::ISettings& settings) {
    return readChoice<AutoSaveLockedSetup>(settings, whenKey);
}

void setAutoSaveLockedSetup(quor::ISettings& settings, AutoSaveLockedSetup when) {
    writeChoice(settings, whenKey, when);
}

AutoSaveLockedSetupNaming autoSaveLockedSetupNaming(const quor::ISettings& settings) {
    return readChoice<AutoSaveLockedSetupNaming>(settings, namingKey);
}

void setAutoSaveLockedSetupNaming(quor::ISettings& settings, AutoSaveLockedSetupNaming naming) {
    writeChoice(settings, namingKey, naming);
}

OverwriteAutoSave autoSaveLockedSetupOverwrite(const quor::ISettings& settings) {
    // Takes precedence over the stored choice, so that no question about overwriting is called for
    // while screenshots are taken. The setting itself stays unchanged.
    if (qwx::App::isTakingScreenshots()) return OverwriteAutoSave::AlwaysOverwrite;
    return readChoice<OverwriteAutoSave>(settings, overwriteKey);
}

void setAutoSaveLockedSetupOverwrite(quor::ISettings& settings, OverwriteAutoSave mode) {
    writeChoice(settings, overwriteKey, mode);
}

bool autoSaveLockedSetupEmbedFilename(const quor::ISettings& settings) {
    // Gives true in two cases without a usable value: the default of getValue covers a missing
    // key, and value_or covers a value that can't be read as a bool.
    return settings.getValue(embedFilenameKey, true).tryBool().value_or(true);
}

void setAutoSaveLockedSetupEmbedFilename(quor::ISettings& settings, bool embed) {
    settings.setValue(embedFilenameKey, embed);
}
