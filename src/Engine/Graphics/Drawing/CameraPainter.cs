using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws what one camera sees.</summary>
internal sealed class CameraPainter : IDisposable
{
    private readonly GL gl;
    private readonly MaterialTable materials;
    private readonly MeshStore meshes;
    private readonly TextureStore textures;
    private readonly SurfaceBinder surfaces;
    private readonly ObjectPainter objects;
    private readonly CameraView view = new();
    private readonly uint viewBuffer;

    public CameraPainter(GL gl)
    {
        this.gl = gl;
        materials = new MaterialTable(gl);
        meshes = new MeshStore(gl);
        textures = new TextureStore(gl);
        surfaces = new SurfaceBinder(new ShaderLibrary(gl), textures);
        objects = new ObjectPainter(gl, meshes, materials, surfaces);
        viewBuffer = gl.GenBuffer();
    }

    public void Draw(Camera camera, uint framebuffer, int width, int height, bool intoTexture)
    {
        view.Look(camera, width, height, intoTexture);
        objects.Collect(view);
        GlState.Reset(gl);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        Clear(intoTexture);
        SendView();
        materials.Bind();
        surfaces.Forget();

        var features = SurfaceFeatures.Seams;
        objects.DrawOpaque(features);
        objects.DrawBlended(features, intoTexture);
    }

    private void Clear(bool intoTexture)
    {
        var (left, bottom, width, height) = view.Pixels;
        gl.Viewport(left, bottom, (uint)width, (uint)height);
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(left, bottom, (uint)width, (uint)height);
        var color = view.Camera.BackgroundColor;
        var alpha = intoTexture ? color.a : 1;
        gl.ClearColor(color.r * alpha, color.g * alpha, color.b * alpha, intoTexture ? alpha : 0);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit);
    }

    private void SendView()
    {
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, viewBuffer);
        gl.BufferData(BufferTargetARB.UniformBuffer, new ReadOnlySpan<ViewBlock>(in view.Block), BufferUsageARB.StreamDraw);
    }

    public void Tidy()
    {
        materials.Tidy();
        meshes.Tidy();
        textures.Tidy();
        DrawTarget.FreeLeftOver(gl);
    }

    public void Dispose()
    {
        objects.Dispose();
        textures.Dispose();
        meshes.Dispose();
        materials.Dispose();
        gl.DeleteBuffer(viewBuffer);
        DrawTarget.FreeLeftOver(gl);
    }
}
