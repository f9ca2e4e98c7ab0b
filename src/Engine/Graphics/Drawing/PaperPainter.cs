using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the printed sheet below the level as the background of a view.</summary>
internal sealed class PaperPainter(GL gl, ShaderLibrary shaders, uint emptyArray)
{
    /// <summary>In units. If the camera is higher above the sheet, the sheet rises with it, or its print would get too small.</summary>
    private const float MaxDepthBelowEye = 40;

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

        // Shadows lack the sun's share of the light, but are a little paler.
        var sunColor = view.Block.SunColor;
        var sunlight = new Vector3(sunColor.X, sunColor.Y, sunColor.Z);
        var allLight = Vector3.Max(CameraView.ToLinear(Atmosphere.AmbientLight) + sunlight, new Vector3(1e-4f));
        program.Set("shadowColor", Vector3.Min((Vector3.One - sunlight / allLight) * 0.9f + new Vector3(0.12f), Vector3.One));

        // If the camera is very high, the sheet is drawn above its real height; see MaxDepthBelowEye. Its shadows then have to move towards
        // the sun: by sun.X / sun.Y and sun.Z / sun.Y per unit of height. sun.W is 1 / sun.Y.
        var height = MathF.Max(sheet.Height, view.Eye.Y - MaxDepthBelowEye);
        var sun = view.Block.Sun;
        var shift = new Vector2(sun.X, sun.Z) * (sun.W * (height - sheet.Height));

        // X and Y of the mapping are the scale from world to texture coordinates, Z and W the offset.
        var mapping = sheet.Mapping;
        program.Set("mapping", mapping with { Z = mapping.Z - shift.X * mapping.X, W = mapping.W - shift.Y * mapping.Y });
        program.Set("height", height);

        gl.BindVertexArray(emptyArray);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        DrawCalls.Count++;

        // The shader computes the corners of a single triangle that covers the whole viewport.
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        gl.Enable(EnableCap.CullFace);
        gl.DepthMask(true);
    }
}
