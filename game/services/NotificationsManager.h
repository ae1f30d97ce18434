#pragma once

/// Shows the notifications that the server sends.
class NotificationsManager {};
