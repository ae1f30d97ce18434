#pragma once

/// The rules of calls for help.
class HelpCallOptionsModel {};
