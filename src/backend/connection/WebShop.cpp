#include "backend/connection/WebShop.h"

#include "backend/connection/Connection.h"
#include "backend/connection/Environment.h"

Task<Response<WebShopUser>> AuthenticateWebShopUser(ConnectionService& server) {
    return server.Call<WebShopUser>(EnvironmentConfig::Get().WebShopLogin);
}
