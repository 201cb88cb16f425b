// What all transfers of this process have in common: the protocols, the redirects, and whom to trust.
#pragma once

#include <curl/curl.h>

#include <memory>
#include <string>

namespace engine {

struct TransferEnd { void operator()(CURL* transfer) const { curl_easy_cleanup(transfer); } };
using Transfer = std::unique_ptr<CURL, TransferEnd>;

// Peers are always verified. Null when the library refuses. Any thread.
Transfer newTransfer(const std::string& url);

// The authorities to trust, as one PEM file; "" = those of the system. At the start it is the packaged
// "cacert.pem", where there is one: phones have no list that the transfer library could read.
void setCertificateFile(const std::string& path);

} // namespace engine
