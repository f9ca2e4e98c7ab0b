namespace Rollendra.Game.Core;

/// <summary>Waits for pending file writes when the user quits. Editors disable this, because they first ask about unsaved work.</summary>
public sealed class AltF4FreezeWorkaround : Singleton<AltF4FreezeWorkaround>
{
    protected override void OnSingletonAwake() => Application.QuitRequested += FinishWriting;

    protected override void OnDestroy() => Application.QuitRequested -= FinishWriting;

    private void FinishWriting(QuitRequest request)
    {
        if (Enabled) Background.FinishWriting();
    }
}
