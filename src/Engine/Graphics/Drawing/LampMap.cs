using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>The shadow map of one lamp. Point lights cast shadows only downwards.</summary>
internal sealed class LampMap : IDisposable
{
    private const int Size = 1024;

    /// <summary>The widest angle that a map covers, in degrees. Point lights always use it.</summary>
    private const float MaxAngle = 150;
    private const float Near = 0.2f;

    private readonly GL gl;
    private readonly uint texture, framebuffer;

    public LampMap(GL gl)
    {
        this.gl = gl;
        (texture, framebuffer) = DepthMap.Make(gl, TextureUnits.LampMap, Size, compares: true);
    }

    /// <summary>Transforms from world space to the map's texture coordinates and depth, all from 0 to 1.</summary>
    public Matrix4x4 Lookup { get; private set; }

    /// <summary>Draws all objects that cast shadows, as seen from the lamp.</summary>
    public void Draw(ShaderProgram program, Light light, uint mask, GpuStage? stage, CasterPainter movers)
    {
        var toMap = FindProjection(light);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.Disable(EnableCap.ScissorTest);
        gl.Viewport(0, 0, Size, Size);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        program.Use();
        program.Set("toMap", toMap);
        InstanceData.UseIdentity(gl);
        var lampView = new Frustum(toMap);
        stage?.DrawCasters(lampView);
        movers.Collect(mask, lampView);
        movers.Draw();
        Lookup = toMap * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);
    }

    /// <summary>Returns the matrix from world space to the clip space of a view from the lamp.</summary>
    private static Matrix4x4 FindProjection(Light light)
    {
        // A single map can't cover all directions around a point light, so it looks straight down.
        var isSpot = light.Type == LightType.Spot;
        Vector3 position = light.Transform.Position;
        Vector3 forward = isSpot ? light.Transform.Forward : -Vector3.UnitY;
        Vector3 up = isSpot ? light.Transform.Up : Vector3.UnitZ;
        var right = Vector3.Cross(up, forward);
        var view = new Matrix4x4(
            right.X, up.X, forward.X, 0,
            right.Y, up.Y, forward.Y, 0,
            right.Z, up.Z, forward.Z, 0,
            -Vector3.Dot(right, position), -Vector3.Dot(up, position), -Vector3.Dot(forward, position), 1);
        var angle = isSpot ? Math.Clamp(light.SpotAngle, 1, MaxAngle) : MaxAngle;
        var scale = 1 / MathF.Tan(CameraView.HalfInRadians(angle));
        var far = MathF.Max(light.Range, Near * 2);
        return view * new Matrix4x4(
            scale, 0, 0, 0,
            0, scale, 0, 0,
            0, 0, (far + Near) / (far - Near), 1,
            0, 0, -2 * far * Near / (far - Near), 0);
    }

    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.LampMap);
        gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    public void Dispose()
    {
        gl.DeleteTexture(texture);
        gl.DeleteFramebuffer(framebuffer);
    }
}
