#pragma once
#include "backend/calls/Reply.h"

class ConnectionService;

/// Opens the web shop for the player who is logged in.
struct WebShopUser {
    std::string token;  // a secret
    FIELDS(token)
};
Task<Response<WebShopUser>> AuthenticateWebShopUser(ConnectionService& server);
