using Silk.NET.OpenGL;

namespace Rollendra.Engine.Ui;

/// <summary>Paints all canvases over the picture of the world.</summary>
internal sealed class InterfacePainter(GL gl) : IDisposable
{
    public void Draw() => _ = gl;

    public void Dispose() { }
}
