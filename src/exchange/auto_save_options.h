#pragma once

#include "framework/base/enum_traits.h"
#include "framework/models/settings.h"

// How locked setups are saved beside the setup, as the user has chosen it.

enum class AutoSaveLockedSetup { Never, OnSave, WhenProgramming };
/// What the locked setup's name is made of: the setup's name, the digest of the locked setup, or both.
enum class AutoSaveLockedSetupNaming { MatchSetup, MD5, MatchSetupDotMD5 };
/// What happens to a locked setup of that name.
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

/// While pictures for the manual are taken, nobody is asked.
OverwriteAutoSave autoSaveLockedSetupOverwrite(const quor::ISettings& settings = quor::appSettings());
void setAutoSaveLockedSetupOverwrite(quor::ISettings& settings, OverwriteAutoSave mode);

/// Whether the locked setup tells the path of the setup that it was made of.
bool autoSaveLockedSetupEmbedFilename(const quor::ISettings& settings = quor::appSettings());
void setAutoSaveLockedSetupEmbedFilename(quor::ISettings& settings, bool embed);
