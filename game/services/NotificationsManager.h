// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Shows the notifications that the server sends.
class NotificationsManager {};
