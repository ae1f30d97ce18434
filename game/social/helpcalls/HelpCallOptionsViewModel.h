// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The rules of calls for help as the screens show them.
class HelpCallOptionsViewModel {};
