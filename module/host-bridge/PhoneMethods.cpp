#include "engine/shell/ShellMethods.h"

namespace {

/// All that the module may call. Whoever adds a call adds its line, and the phone's side follows it.
const engine::ShellMethods methods(R"(
    framework.NativeEngineFramework
        setEngineHandler(handler)
        requestedOrientation(int)
        onInitializeBeforeSplashScreen()
        onInitializeBeforeSceneLoad()
        onInitializeAfterSceneLoad()
        onPreInitialize()
        onRequireInitialize()
        onInitialize()
        onOrientationChanged(int)
    renderer.NativeRenderer
        setEngineHandler(handler)
        onCreateRenderTexture(text, long)
        frameStart()
        frameEnded()
    renderer.NativeProxyExternalRenderer
        setEngineHandler(handler)
    service.NativeProxyService
        setEngineHandler(handler)
        onShowToast(int, text, float)
        onOpenWithUrl(text, bool)
        getDUID(listener)
        saveMetadata(text, listener)
        onProfileChanged(bool, text, listener)
        onOrientationChanged(int)
        onLogoutRequest()
        onErrorReport(text, text, text)
        onQuveloApplicationInitializeProcess(text, float, float, float)
        syncCredit(listener)
    world.NativeProxyWorld
        setEngineHandler(handler)
        onInvite(text, text, int, int, listener, text, int)
        onSystemPopup(text, text, text, text, listener)
        onReturnFromWorld(bool)
        onSceneLoaded()
        onWorldJoinCanceled()
        onHideKeyboard()
        onFeedUploaded()
    NativeProxyGameSystem
        setEngineHandler(handler)
        onLoadingStarted()
        onLoadingFinished()
        onWillDestroy()
        onDestroyed()
        onMemberChanged(text)
        openToast(text)
        openPopup(text, text, text)
        openProfile(text)
    party.NativeProxyParty
        setEngineHandler(handler)
        onSceneLoaded()
        onReturnFromParty(bool)
    zombie.NativeProxyZombie
        setEngineHandler(handler)
        onSceneLoaded()
        onReturnFromZombie()
    scene.NativeProxySchemeScene
        setEngineHandler(handler)
        onSceneLoaded()
        onSceneClose()
    template.NativeProxyTemplate
        setEngineHandler(handler)
        onSceneLoaded()
        onReturnFromTemplate()
        getDefaultSelectedMembers(int, listener)
    analytics.NativeProxyAnalytics
        onCustomEvent(text, text?, int)
    character.NativeProxyCharacter
        setEngineHandler(handler)
        onCharacterClick()
        onFetchAssetJsonByPath(text, text)
    characterextension.NativeProxyCharacterExtension
        setEngineHandler(handler)
    charactergenerator.NativeProxyCharacterGenerator
        setEngineHandler(handler)
        onCreateCharacterCompleted(bool, text?)
    arcamera.NativeProxyARCamera
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBackKeyDown()
        onShare(text)
    faceeditor.NativeProxyFaceEditor
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBeginBlendShapeChanged(text)
        onEndBlendShapeChanged(text)
    profileeditor.NativeProxyProfileEditor
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBackKeyDown()
        onSave(text)
    characterpreview.NativeProxyCharacterPreview
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBackKeyDown()
    bootheditor.NativeProxyBoothEditor
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBackKeyDown()
    emoji.NativeProxyEmoji
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBackKeyDown()
    play.NativeProxyPlay
        setEngineHandler(handler)
        onOpening()
        onOpened()
        onClosing()
        onClosed()
        onBackKeyDown()
    purchasing.NativeProxyPurchasing
        setEngineHandler(handler)
        isInitialized()
        isChildLimited()
        getPrice(text)
        getDisplayPrice(text)
        purchase(text, listener)
    purchasing.creditshop.NativeProxyCreditShop
        setEngineHandler(handler)
        openCreditShop(int, text, listener)
        isInstallApplication(text)
    registrationrecommend.NativeProxyRegistrationRecommend
        setEngineHandler(handler)
        onOpen(text, text, bool, bool, bool, text, text, bool)
    attendance.NativeProxyAttendance
        canAttendance()
        onOpen(listener)
    blockuser.NativeProxyBlockUser
        onOpen()
        canPlay()
        isRestriction()
        isBlocked()
    advertisement.NativeProxyAdvertisement
        isSupported()
        isShowing()
        onShow(text, listener)
    ui.NativeProxyFeed
        setEngineHandler(handler)
        onUpload(text, listener)
    ui.NativeProxyMemberSelector
        openCharacterSelector(text, int, text?, listener)
        selectBoothContent(text, text?, listener)
    contents.NativeProxyContents
        isNullContent(text)
        findContentJson(text)
        getCharacterMetaWithRestoreProperties(text, listener)
        onFindContentsJson(texts, listener)
        onFindKeywordContentsJson(texts, bool, bool, int, bool, bool, texts?, listener)
        onFindKeywordContentsJson(text, bool, texts?, listener)
    booths.NativeProxyBooths
        onFindBoothContentsJson(texts, listener)
        onFindBoothContentsJson(listener)
        onFindBoothContentsJson(int, listener)
        onFindBoothContentsJson(text, int, listener)

    callback
        .onNextFrame()
        .onPopupCloseAll()
        .onConnectionCallback(int)
        .onQuickEnterCallback(bool)
        .onChangeRegion(bool)
        .onApplyMetadataCompleted(bool)
        .onFetchAssetJsonByPath(text?)
        .onSetAnimationClip(bool)
        .onCaptureCharacterMetadata(text?)
        .onCaptureBoothCharacter(text?)

    me.quvelo.common.NativeMessageHandler
        init(me.quvelo.common.INativeMessageHandler)
    me.quvelo.plugins.permission.NativePermission
        checkPermission(android.app.Activity, text)
        requestPermission(android.app.Activity, text, me.quvelo.plugins.permission.PermissionCallback)
    me.quvelo.plugins.cameraroll.NativeCameraRoll
        pickMedia(android.app.Activity, text, int, bool, bool, me.quvelo.plugins.cameraroll.PickedMediaCallback)
        getRecentCameraRollMedias(android.app.Activity, int, int, bool)
        getCameraRollMedia(android.app.Activity, text, bool, int)
        saveToCameraRoll(android.app.Activity, texts)
        getImageProperty(android.app.Activity, text)
        getVideoProperty(android.app.Activity, text)
    me.quvelo.main.mediaurimanager.MediaUriManager
        getFileUri(android.app.Activity, text, java.io.File): android.net.Uri
    com.tarnelcorp.quvelo.group.utils.ToastUtils
        show(android.app.Activity, text)
    com.tarnelcorp.quvelo.group.permission.PermissionUtils
        startPermissionSettingActivity(android.app.Activity)
    quvelo.application.QuveloSharedPreferences
        getString(text)
        setString(text, text)
    com.tarnel.kivra.androidrecorder.VideoRecorder
        new(android.app.Activity)
        .supportsYUV420P()
        .startEncoding(text, int, int, int, int, int, int, int)
        .stopEncoding()
        .tick()
        .sendVideoFrame(long, int)
        .sendAudioFrame(long, int)
    com.tarnel.kivra.androidrecorder.AudioExtractor
        new()
        .extractAudioAAC(text, text, float, float)
        .getExtractState()
        .getProgress()
        .cancelProgress()

    android.app.Activity
        .getSystemService(text): android.telephony.TelephonyManager
        .startActivity(android.content.Intent)
        .grantUriPermission(text, android.net.Uri, int)
    android.telephony.TelephonyManager
        .getSimCountryIso()
    android.os.Environment
        getExternalStorageDirectory(): java.io.File
    java.io.File
        new(text)
        .toString()
    android.content.Intent
        new()
        createChooser(android.content.Intent, text): android.content.Intent
        .setAction(text)
        .setType(text)
        .putExtra(text, text)
        .putExtra(text, android.net.Uri)
        .addFlags(int)
    android.net.Uri
)");

}  // namespace
