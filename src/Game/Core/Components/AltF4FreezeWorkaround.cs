namespace Rollendra.Game.Core;

/// <summary>Has files written to their end as soon as the user wants to leave. Switched off while somebody else asks first.</summary>
public sealed class AltF4FreezeWorkaround : Singleton<AltF4FreezeWorkaround>
{
    protected override void OnSingletonAwake() => Application.QuitRequested += FinishWriting;

    protected override void OnDestroy() => Application.QuitRequested -= FinishWriting;

    private void FinishWriting(QuitRequest request)
    {
        if (Enabled) Background.FinishWriting();
    }
}
