// A TCP connection to the loopback address, for what a proper HTTP client would not send or is too slow to send.
#pragma once

#include <arpa/inet.h>
#include <string>
#include <string_view>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

class RawConnection {
public:
    /// `source` is its own address, in host byte order; the server sees machines of different ones as different.
    explicit RawConnection(int port, in_addr_t source = INADDR_LOOPBACK)
        : socket(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(source);
        bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const timeval timeout{20, 0};
        setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof(timeout));
        isOpen = connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) == 0;
    }
    ~RawConnection() { close(socket); }
    RawConnection(const RawConnection&) = delete;

    /// False once the server has closed the connection.
    bool Send(std::string_view bytes) {
        while (isOpen && !bytes.empty()) {
            const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            isOpen = sent > 0;
            if (isOpen) bytes.remove_prefix(static_cast<std::size_t>(sent));
        }
        return isOpen;
    }
    /// Waits for some bytes; empty once the server has closed the connection.
    std::string Receive() {
        char bytes[16 * 1024];
        const ssize_t count = recv(socket, bytes, sizeof(bytes), 0);
        return std::string(bytes, count > 0 ? static_cast<std::size_t>(count) : 0);
    }
    int Socket() const { return socket; }

    /// Both ends of every connection count, when the server runs in the same process.
    static void RaiseFileLimit() {
        rlimit files;
        getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = files.rlim_max;
        setrlimit(RLIMIT_NOFILE, &files);
    }

private:
    const int socket;
    bool isOpen = false;
};
