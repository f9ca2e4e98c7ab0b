using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the world as all cameras see it.</summary>
internal sealed class WorldPainter : IDisposable
{
    private readonly GL gl;
    private readonly CameraPainter painter;
    private readonly List<Camera> order = [];

    public WorldPainter(GL gl)
    {
        this.gl = gl;
        painter = new CameraPainter(gl);
        Camera.RenderNow = Render;
    }

    public void Draw()
    {
        painter.Tidy();
        SortCameras();
        ClearWindow();
        foreach (var camera in order) Render(camera);
    }

    /// <summary>Those of the same depth keep the order in which they were switched on.</summary>
    private void SortCameras()
    {
        order.Clear();
        foreach (var camera in VisibleWorld.Cameras)
        {
            var at = order.Count;
            while (at > 0 && order[at - 1].Depth > camera.Depth) at--;
            order.Insert(at, camera);
        }
    }

    private void ClearWindow()
    {
        GlState.Reset(gl);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        gl.ClearColor(0, 0, 0, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit);
    }

    private void Render(Camera camera)
    {
        if (camera.TargetTexture is not { IsAlive: true } texture)
        {
            painter.Draw(camera, 0, Screen.Width, Screen.Height, false);
            return;
        }

        texture.Target ??= new DrawTarget(gl, texture.Width, texture.Height);
        painter.Draw(camera, texture.Target.Framebuffer, texture.Width, texture.Height, true);
    }

    /// <summary>What was drawn last into the window, the interface included.</summary>
    public Texture2D ReadScreen()
    {
        var picture = new Texture2D(Screen.Width, Screen.Height, TextureFormat.RGB24);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        DrawTarget.Read(gl, picture);
        return picture;
    }

    public void Dispose()
    {
        Camera.RenderNow = null;
        painter.Dispose();
    }
}
