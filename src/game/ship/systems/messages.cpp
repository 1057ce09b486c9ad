#include "game/ship/systems/messages.h"

#include "base/notyet.h"

std::string messageRecordText(const MessageRecord&) {
    NOT_YET();
    return {};
}

MessageTable* shipGetMessageTable(Ship*, std::string_view) {
    NOT_YET();
    return {};
}

bool shipSetMessage(Ship*, std::string_view, int, std::string_view, std::string_view,
                    std::string_view) {
    NOT_YET();
    return {};
}

bool shipSetMessageIndexed(Ship*, std::string_view, int, std::string_view, std::string_view, int,
                           std::string_view) {
    NOT_YET();
    return {};
}

bool shipFlushMessages(Ship*) {
    NOT_YET();
    return {};
}

void shipFreeDefaultMessages() { NOT_YET(); }

void shipSayMessage(const MessageTable*, Ship*, Resource*, int) { NOT_YET(); }

void resourceSayMessage(Resource*, int) { NOT_YET(); }

Resource* resourceGetSpeaker(Resource*) {
    NOT_YET();
    return {};
}
