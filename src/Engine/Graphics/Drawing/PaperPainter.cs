using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Shows the sheet below the level wherever nothing else is.</summary>
internal sealed class PaperPainter(GL gl, ShaderLibrary shaders, uint emptyArray)
{
    /// <summary>In units. If the camera is higher above the sheet, the sheet follows it; otherwise its print would get too small.</summary>
    private const float MaxDepthBelowEye = 40;

    /// <summary>Draws the paper that lies below the whole level, with the level's shadow on it.</summary>
    public void Draw(CameraView view, PaperSheet sheet)
    {
        var camera = view.Camera;
        var halfHeight = MathF.Tan(CameraView.HalfInRadians(camera.FieldOfView));
        var halfWidth = halfHeight * view.Pixels.Width / view.Pixels.Height;
        Vector3 right = camera.Transform.Right, up = camera.Transform.Up;
        var program = shaders.Get("paper", sheet.Tile == null ? "" : "TILE");
        program.Use();
        program.Set("rayCorner", view.Forward - right * halfWidth - up * halfHeight);
        program.Set("rayRight", right * 2 * halfWidth);
        program.Set("rayUp", up * 2 * halfHeight);
        program.Set("shadowColor", CameraView.Squared(Atmosphere.AmbientLight) * 0.9f + new Vector3(0.12f));

        // If the sheet is drawn higher than it lies, its shadows move to where the sunlight crosses that height.
        var height = MathF.Max(sheet.Height, view.Eye.Y - MaxDepthBelowEye);
        var sun = view.Block.Sun;
        var shift = new Vector2(sun.X, sun.Z) * (sun.W * (height - sheet.Height));
        var mapping = sheet.Mapping;
        program.Set("mapping", mapping with { Z = mapping.Z - shift.X * mapping.X, W = mapping.W - shift.Y * mapping.Y });
        program.Set("height", height);

        gl.BindVertexArray(emptyArray);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        DrawCalls.Count++;

        // A single triangle that covers the whole view; the shader finds its corners by itself.
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        gl.Enable(EnableCap.CullFace);
        gl.DepthMask(true);
    }
}
