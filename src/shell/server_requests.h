#pragma once

#include "engine/web/http.h"
#include "shell/json.h"

/// Requests to the maker's servers, which the app has the shell send.
namespace Shell::ServerRequests {

/// Sends a request. The payload has its address, headers and parameters, and says which object gets the answer under which
/// key. Without an answer of the server, the app gets a status and a message. A wrong payload is an `ArgumentException`.
void Send(Engine::HttpMethod method, const Json& payload);

}  // namespace Shell::ServerRequests
