#pragma once

/// The input settings as their page shows them.
class InputSettingsViewModel {};
