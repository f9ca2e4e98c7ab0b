using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Shows the sheet below the level wherever nothing else is.</summary>
internal sealed class PaperPainter(GL gl, ShaderLibrary shaders, uint emptyArray)
{
    public void Draw(CameraView view, PaperSheet sheet)
    {
        var camera = view.Camera;
        var height = MathF.Tan(camera.FieldOfView * MathF.PI / 360);
        var width = height * view.Pixels.Width / view.Pixels.Height;
        Vector3 right = camera.Transform.Right, up = camera.Transform.Up;
        var program = shaders.Get("paper");
        program.Use();
        program.Set("depth", 1f);
        program.Set("rayCorner", view.Forward - right * width - up * height);
        program.Set("rayRight", right * 2 * width);
        program.Set("rayUp", up * 2 * height);
        program.Set("shadowColor", CameraView.Squared(Atmosphere.AmbientLight) * 0.9f + new Vector3(0.12f));
        program.Set("mapping", sheet.Mapping);
        program.Set("height", sheet.Height);

        gl.BindVertexArray(emptyArray);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        gl.Enable(EnableCap.CullFace);
        gl.DepthMask(true);
    }
}
