using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;

namespace Rollendra.Bench;

/// <summary>A window that needs no screen, together with the painters of the world and the interface.</summary>
internal sealed class UnseenWindow : IDisposable
{
    public UnseenWindow()
    {
        World = new WorldPainter(Window.Gl);
        Interface = new InterfacePainter(Window.Gl);
    }

    public GameWindow Window { get; } = Open();
    public WorldPainter World { get; }
    public InterfacePainter Interface { get; }

    /// <summary>The window alone, for those who bring their own painter.</summary>
    public static GameWindow Open()
    {
        SDL.SDL3.SDL_SetHint("SDL_VIDEO_DRIVER", "offscreen");
        return new GameWindow(new AppOptions());
    }

    public void Draw()
    {
        World.Draw();
        Interface.Draw();
    }

    /// <summary>Waits until everything is completely drawn.</summary>
    public void Finish() => Window.Gl.Finish();

    public void Dispose()
    {
        Interface.Dispose();
        World.Dispose();
        Window.Dispose();
    }
}
