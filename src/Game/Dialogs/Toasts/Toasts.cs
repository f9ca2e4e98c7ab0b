using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>The four lanes on which a scene shows short notices.</summary>
public sealed class Toasts : SceneSingleton<Toasts>, IView
{
    private const float ErrorSeconds = 3;

    public Toast Left { get; private set; } = null!;
    public Toast Right { get; private set; } = null!;
    public Toast Top { get; private set; } = null!;
    public Toast Bottom { get; private set; } = null!;

    /// <summary>Runs something that the user asked for; if it fails, a toast says why.</summary>
    public static void LogError(string? name, Action action)
    {
        try
        {
            action();
        }
        catch (Exception error)
        {
            LogError(name, error);
        }
    }

    public static void LogError(string? name, Exception error)
    {
        // While the game is paused, the notice runs on real time; otherwise it would wait until nobody knows what it is about.
        var message = string.Join(" | ", error.GetAllMessages());
        Instance?.Left.Show(GoogleIcons.error, name ?? "error", message, ErrorSeconds, independentUpdate: Clock.Scale == 0);
        EngineLog.Exception(error);
    }

    void IView.Build() => this.OnLayer(UiLayer.Toast).Holds(
        Left = Toast.AtSide(Corner.Left),
        Right = Toast.AtSide(Corner.Right),
        Top = Toast.Lane(Corner.Top, shownAt: -312),
        Bottom = Toast.Lane(Corner.Bottom, shownAt: 196));

    protected override void OnSingletonAwake() { }
}
