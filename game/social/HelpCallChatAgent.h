#pragma once

/// Shows calls for help in the chat.
class HelpCallChatAgent {};
