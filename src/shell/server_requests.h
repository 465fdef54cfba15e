#pragma once

#include "engine/web/http.h"
#include "shell/json.h"

/// Requests to the maker's servers, which the app has the shell send.
namespace Shell::ServerRequests {

/// Of the payload it reads the address, the headers and the parameters, and whom to answer under which key. The answer
/// is the server's own, or a status and a message where it has none. Throws what is wrong with the payload.
void Send(Engine::HttpMethod method, const Json& payload);

}  // namespace Shell::ServerRequests
