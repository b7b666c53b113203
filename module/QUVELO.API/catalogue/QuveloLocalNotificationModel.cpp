/*
 * Lists the fields by which notification channels, their schedules and library files are handled
 * as engine records.
 */
#include "module/QUVELO.API/catalogue/QuveloLocalNotificationModel.h"

#include "engine/base/Record.h"

ENGINE_RECORD(LocalNotificationChannelModel, channelId, channelName, channelDescription, title,
              text, intentData, style, schedules)
ENGINE_RECORD(QuveloLocalNotificationModel, unusedChannels, channels)
ENGINE_RECORD(QuveloLocalSchedules, json)
ENGINE_RECORD(LibraryFile, fileName, folderPath)
