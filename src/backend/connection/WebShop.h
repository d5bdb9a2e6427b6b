#pragma once
#include "backend/calls/Reply.h"

class ConnectionService;

struct WebShopUser {
    std::string token;  // a secret
    FIELDS(token)
};
Task<Response<WebShopUser>> AuthenticateWebShopUser(ConnectionService& server);
