// Who hears which events of which sockets, for the machine's own sockets and for those in memory.
#pragma once

#include "platform/sockets.h"

#include <map>

struct SelectedSocket {
    SocketListener* listener = nullptr;
    SocketEvents wanted;
};

// Socket is a SelectedSocket with all else that its kind remembers.
template <class Socket>
class SocketTable : public Sockets {
public:
    void select(SocketHandle handle, SocketListener& listener, SocketEvents events) override {
        if (Socket* const socket = find(handle)) {
            socket->listener = &listener;
            socket->wanted = events;
        }
    }
    void forget(SocketListener& listener) override {
        for (auto& [handle, socket] : sockets_)
            if (socket.listener == &listener) socket.listener = nullptr;
    }

protected:
    Socket* find(SocketHandle handle) {
        const auto found = sockets_.find(handle);
        return found == sockets_.end() ? nullptr : &found->second;
    }
    // The listener may close any socket.
    void tell(SocketHandle handle, SocketEvent event, bool failed = false) {
        Socket* const socket = find(handle);
        if (!socket || !socket->listener || !socket->wanted.has(event)) return;
        if (event == SocketEvent::connect || event == SocketEvent::close)
            socket->wanted.clear(event);
        socket->listener->socketEvent(handle, event, failed);
    }

    std::map<SocketHandle, Socket> sockets_;
    SocketHandle lastHandle_ = 0;
};
