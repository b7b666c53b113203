/*
 * Plain data for local notifications: QuveloLocalSchedules wraps a model in its json field, and
 * the model holds full channels beside the bare ids of unused ones; LibraryFile separately names a
 * file and its folder.
 */
#pragma once

#include <string>
#include <vector>

struct LocalNotificationChannelModel {
    std::string channelId;
    std::string channelName;
    std::string channelDescription;
    std::string title;
    std::string text;
    std::string intentData;
    std::string style;
    std::vector<std::string> schedules;
};

struct QuveloLocalNotificationModel {
    /// Ids.
    std::vector<std::string> unusedChannels;
    std::vector<LocalNotificationChannelModel> channels;
};

struct QuveloLocalSchedules {
    QuveloLocalNotificationModel json;
};

struct LibraryFile {
    std::string fileName;
    std::string folderPath;
};
