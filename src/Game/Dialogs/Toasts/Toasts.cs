using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Shows short notices at the four edges of the screen.</summary>
public sealed class Toasts : SceneSingleton<Toasts>, IView
{
    private const float ErrorSeconds = 3;

    public Toast Left { get; private set; } = null!;
    public Toast Right { get; private set; } = null!;
    public Toast Top { get; private set; } = null!;
    public Toast Bottom { get; private set; } = null!;

    /// <summary>Runs the action. If it throws, logs the exception and shows it in a toast with this name as its title.</summary>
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
        var message = string.Join(" | ", error.GetAllMessages());

        // While the game is paused, the toast is animated in real time. Otherwise the user would only see it after the pause.
        Instance?.Left.Show(GoogleIcons.error, name ?? "error", message, ErrorSeconds, independentUpdate: Clock.Scale == 0);
        EngineLog.Exception(error);
    }

    void IView.Build() => this.OnLayer(UiLayer.Toast).Holds(
        Left = Toast.AtLeftOrRight(Corner.Left),
        Right = Toast.AtLeftOrRight(Corner.Right),
        Top = Toast.AtTopOrBottom(Corner.Top, shownAt: -312),
        Bottom = Toast.AtTopOrBottom(Corner.Bottom, shownAt: 196));

    protected override void OnSingletonAwake() { }
}
