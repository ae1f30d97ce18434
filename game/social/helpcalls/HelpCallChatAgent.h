// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Shows calls for help in the chat.
class HelpCallChatAgent {};
