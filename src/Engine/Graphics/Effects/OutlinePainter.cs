using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Draws outlines in two steps. The object itself is drawn only into the stencil buffer. An enlarged copy in the outline's colour follows
/// wherever the stencil buffer doesn't contain the object.
/// </summary>
internal sealed class OutlinePainter(GL gl, ShaderLibrary shaders, MarblePainter marbles) : IDisposable
{
    private readonly HullStore hulls = new(gl);
    private readonly uint poseBuffer = gl.GenBuffer();

    /// <summary>The value that marks the objects of the current outline in the stencil buffer, from 1 to 255.</summary>
    private int stencilValue;

    public void Draw(CameraView view, bool intoTexture)
    {
        stencilValue = 0;
        foreach (var outline in VisibleWorld.Outlines)
        {
            var isVisible = outline.Width > 0 && outline.Opacity * outline.Color.a > 0;
            if (isVisible) Draw(view, outline, intoTexture);
        }

        hulls.FreeUnused();
    }

    private void Draw(CameraView view, Outline outline, bool intoTexture)
    {
        var parts = outline.Parts;
        if (!Array.Exists(parts, part => IsSeen(view, part))) return;

        // Each outline uses a new value, so that the stencil buffer doesn't have to be cleared in between.
        stencilValue = stencilValue % 255 + 1;

        // Writes the shape of the objects into the stencil buffer, but no colours or depths.
        gl.Enable(EnableCap.StencilTest);
        gl.DepthMask(false);
        gl.ColorMask(false, false, false, false);
        gl.StencilFunc(StencilFunction.Always, stencilValue, 0xff);
        gl.StencilOp(StencilOp.Keep, StencilOp.Keep, StencilOp.Replace);
        gl.DepthFunc(DepthFunction.Always);
        DrawParts(view, parts, width: 0, color: default);

        // Draws the enlarged copies where the stencil buffer has another value.
        gl.ColorMask(true, true, true, true);
        gl.StencilFunc(StencilFunction.Notequal, stencilValue, 0xff);
        gl.StencilOp(StencilOp.Keep, StencilOp.Keep, StencilOp.Keep);
        gl.DepthFunc(outline.Mode switch
        {
            OutlineMode.Visible => DepthFunction.Lequal,
            OutlineMode.Always => DepthFunction.Always,
            _ => DepthFunction.Greater,
        });
        gl.Enable(EnableCap.Blend);
        GlState.Blend(gl, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, intoTexture);
        var color = outline.Color;
        var alpha = color.a * outline.Opacity;
        var width = MathF.Max(outline.Width * view.Pixels.Height / Outline.ReferenceViewHeight, 1);
        DrawParts(view, parts, width, new Vector4(color.r * alpha, color.g * alpha, color.b * alpha, alpha));

        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.StencilTest);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthMask(true);
    }

    private static bool IsSeen(CameraView view, Renderer part) =>
        part.Running && (view.Mask & 1u << part.SceneObject.Layer) != 0 && view.Frustum.Shows(part.Bounds);

    private void DrawParts(CameraView view, Renderer[] parts, float width, Vector4 color)
    {
        foreach (var part in parts)
        {
            if (!IsSeen(view, part)) continue;
            if (part is MarbleRenderer marble) marbles.DrawFlat(view, marble, width, color);
            else if (part is MeshRenderer { Mesh: { } mesh }) DrawHull(hulls.Get(mesh), part.Transform.ToWorld, width, color);
        }
    }

    /// <summary>Draws a mesh in a single colour, with all vertices moved outwards by the width of the outline.</summary>
    private void DrawHull(GpuMesh hull, in Matrix4x4 toWorld, float width, Vector4 color)
    {
        var program = shaders.Get("hull");
        program.Use();
        program.Set("width", width);
        program.Set("flatColor", color);
        hull.Bind();
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, poseBuffer);
        gl.BufferData<InstanceData>(BufferTargetARB.ArrayBuffer, [new InstanceData(toWorld, material: 0, shadowed: false)],
            BufferUsageARB.StreamDraw);
        InstanceData.Describe(gl, offset: 0);
        gl.Disable(EnableCap.CullFace);
        hull.Draw(part: 0, instances: 1);
        gl.Enable(EnableCap.CullFace);
    }

    public void Dispose()
    {
        hulls.Dispose();
        gl.DeleteBuffer(poseBuffer);
    }
}
