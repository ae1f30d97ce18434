#pragma once

/// The rules of calls for help as the screens show them.
class HelpCallOptionsViewModel {};
