#pragma once

#include "framework/base/enum_traits.h"
#include "framework/models/settings.h"

// The user's preferences for saving a locked setup beside each setup.

enum class AutoSaveLockedSetup { Never, OnSave, WhenProgramming };
/// The name of the locked setup: the setup's name, the checksum of the exported image, or both.
enum class AutoSaveLockedSetupNaming { MatchSetup, MD5, MatchSetupDotMD5 };
/// Whether an existing file with the locked setup's name is replaced.
enum class OverwriteAutoSave { AlwaysAsk, AlwaysOverwrite, Never };

template <>
const quor::EnumTraits<AutoSaveLockedSetup>& quor::EnumTraits<AutoSaveLockedSetup>::instance();
template <>
const quor::EnumTraits<AutoSaveLockedSetupNaming>& quor::EnumTraits<AutoSaveLockedSetupNaming>::instance();
template <>
const quor::EnumTraits<OverwriteAutoSave>& quor::EnumTraits<OverwriteAutoSave>::instance();

AutoSaveLockedSetup autoSaveLockedSetup(const quor::ISettings& settings = quor::appSettings());
void setAutoSaveLockedSetup(quor::ISettings& settings, AutoSaveLockedSetup when);

AutoSaveLockedSetupNaming autoSaveLockedSetupNaming(const quor::ISettings& settings = quor::appSettings());
void setAutoSaveLockedSetupNaming(quor::ISettings& settings, AutoSaveLockedSetupNaming naming);

OverwriteAutoSave autoSaveLockedSetupOverwrite(const quor::ISettings& settings = quor::appSettings());
void setAutoSaveLockedSetupOverwrite(quor::ISettings& settings, OverwriteAutoSave mode);

/// True if locked setups contain the path of the original setup.
bool autoSaveLockedSetupEmbedFilename(const quor::ISettings& settings = quor::appSettings());
void setAutoSaveLockedSetupEmbedFilename(quor::ISettings& settings, bool embed);
