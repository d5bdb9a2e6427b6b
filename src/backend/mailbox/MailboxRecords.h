#pragma once
#include "backend/calls/PlayerText.h"
#include "engine/core/Json.h"

/// A letter in the list of those that the server keeps for the player.
struct MailboxMessageDto {
    std::string messageId;
    LetterTitle subject;
    std::string contentId, messageState;
    int64_t createdTime = 0;  // Unix milliseconds
    std::string minVersion;   // of the game, to open it
    FIELDS(messageId, subject, contentId, messageState, createdTime, minVersion)
};
struct MailboxDto {
    std::vector<MailboxMessageDto> mailbox;
    FIELDS(mailbox)
};

/// Of type "rewardData" it is a reward; anything else is for others than the player.
struct MessageAttachmentDto {
    struct Reward {
        std::string rewardType, rewardId;
        double amount = 0;
        FIELDS(rewardType, rewardId, amount)
    };
    std::string type;
    Json data;
    FIELDS(type, data)
};
/// An opened letter.
struct DetailedMessageDto {
    std::vector<MessageAttachmentDto> attachments;
    LetterTitle subject;
    std::string messageState;
    int64_t createdTime = 0;
    LetterText body;
    FIELDS(attachments, subject, messageState, createdTime, body)
};
