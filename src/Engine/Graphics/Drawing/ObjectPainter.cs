using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws meshes outside the stage (a level's still geometry): whatever moves, and everything if there is no stage.</summary>
internal sealed class ObjectPainter(GL gl, MeshStore meshes, MaterialTable materials, SurfaceBinder surfaces, LooseMeshes loose)
    : IDisposable
{
    private const float GlowOpacity = 0.35f;
    private readonly uint instances = gl.GenBuffer();
    private readonly List<Item> opaque = [];
    private readonly List<Item> blended = [];
    private readonly MarbleShade shade = new();
    private InstanceData[] poses = new InstanceData[64];

    /// <summary>One part of a mesh with its material.</summary>
    /// <param name="Group">Items with the same group can be drawn together; see <see cref="GroupOf"/>.</param>
    private readonly record struct Item(long Group, float Depth, GpuMesh Mesh, int Part, MaterialLook Look, MeshRenderer Renderer,
        bool Mirrored, SurfaceFeatures Marbles);

    /// <summary>Finds what the view shows.</summary>
    public void Collect(CameraView view, MarblePainter marbles)
    {
        shade.Begin(view, marbles.Shadows);
        opaque.Clear();
        blended.Clear();
        foreach (var (renderer, mesh, bounds, layerBit) in loose.All)
        {
            if ((view.Mask & layerBit) == 0) continue;
            if (!view.Camera.NeverCull && !view.Frustum.Shows(bounds)) continue;
            if (renderer.ShadowCasting == ShadowCastingMode.ShadowsOnly) continue;
            var hasOwnShader = renderer.DrawnMaterials is [var first, ..] && materials.LookOf(first).Special != null;
            if (view.Overdraw.TryAdd(bounds, mesh, renderer.Transform.ToWorld, hasOwnShader))
                Add(renderer, mesh, bounds, view, marbles.Features);
        }

        // Opaque things lie in groups, the nearest first, because they hide what is behind them. Blended ones need the farthest first.
        opaque.Sort(static (a, b) => a.Group != b.Group ? a.Group.CompareTo(b.Group) : a.Depth.CompareTo(b.Depth));
        blended.Sort(static (a, b) => a.Look.Queue != b.Look.Queue ? a.Look.Queue.CompareTo(b.Look.Queue) : b.Depth.CompareTo(a.Depth));
    }

    /// <summary>Adds each part of a mesh to the opaque or the blended items.</summary>
    private void Add(MeshRenderer renderer, Mesh mesh, Bounds bounds, CameraView view, SurfaceFeatures marbles)
    {
        var stored = meshes.Get(mesh);
        var depth = Vector3.Dot(bounds.center - (Vector3)view.Eye, view.Forward);
        var mirrored = renderer.Transform.ToWorld.GetDeterminant() < 0;
        var isShaded = shade.TryAdd(bounds);
        var looks = renderer.DrawnMaterials;
        for (var part = 0; part < stored.Parts.Count; part++)
        {
            var hasNoMaterial = looks.Length > 0 && part >= looks.Length;
            if (stored.Parts[part].Count == 0 || hasNoMaterial) continue;
            var look = materials.LookOf(looks.Length > 0 ? looks[part] : null);

            // Only the plain shader is always compiled both with and without marble shadows. For any other, a second form would have to be
            // compiled in the middle of a race, and the game would hitch.
            var showsMarbles = isShaded || !look.IsPlain;
            var group = GroupOf(look, showsMarbles, stored.Id, part, mirrored);
            var item = new Item(group, depth, stored, part, look, renderer, mirrored, showsMarbles ? marbles : 0);
            (look.IsBlended ? blended : opaque).Add(item);
        }
    }

    /// <summary>
    /// A number that is the same for all items that one call can draw. What is costly to change between calls has the higher bits, so that
    /// sorted items change it least often: first the shader, then the mesh.
    /// </summary>
    private static long GroupOf(MaterialLook look, bool showsMarbles, int mesh, int part, bool mirrored)
    {
        var material = look.IsPlain ? 0 : look.Row + 1;
        return (long)material << 45 | (showsMarbles ? 1L : 0) << 44 | (long)mesh << 12 | (long)(part & 1023) << 1 | (mirrored ? 1L : 0);
    }

    public void DrawOpaque(SurfaceFeatures features)
    {
        Upload(opaque);
        gl.Disable(EnableCap.Blend);

        // One call draws a run of items that belong to the same group, as far as their number allows.
        for (var start = 0; start < opaque.Count;)
        {
            var end = start + 1;
            var farthestEnd = Math.Min(start + opaque[start].Mesh.MaxInstances, opaque.Count);
            while (end < farthestEnd && opaque[end].Group == opaque[start].Group) end++;
            Draw(opaque[start], features, start, end - start);
            start = end;
        }
    }

    /// <summary>Draws everything that one can see through, each thing by itself.</summary>
    /// <param name="glows">Whether the frame gets a glow later. Glowing things then also write their glow into the alpha channel.</param>
    public void DrawBlended(SurfaceFeatures features, bool intoTexture, bool glows)
    {
        if (blended.Count == 0) return;
        Upload(blended);
        gl.Enable(EnableCap.Blend);
        for (var i = 0; i < blended.Count; i++)
        {
            var look = blended[i].Look;
            gl.DepthMask(look.WritesDepth);
            GlState.Blend(gl, look.Source, look.Destination, intoTexture);
            if (look.Special == null) Draw(blended[i], features | SurfaceFeatures.Alpha, i, 1);
            else DrawSpecial(blended[i], i, glows);
        }

        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
    }

    /// <summary>Draws the thing itself, and then its glow.</summary>
    private void DrawSpecial(in Item item, int index, bool glows)
    {
        gl.Disable(EnableCap.CullFace);
        surfaces.UseSpecial(item.Look, item.Renderer.Mesh!, false);
        Draw(item, index, 1);
        if (glows)
        {
            gl.BlendColor(0, 0, 0, GlowOpacity);
            gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.One, BlendingFactor.ConstantAlpha, BlendingFactor.One);
            surfaces.UseSpecial(item.Look, item.Renderer.Mesh!, true);
            Draw(item, index, 1);
        }

        gl.Enable(EnableCap.CullFace);
    }

    private void Draw(in Item item, SurfaceFeatures features, int first, int count)
    {
        surfaces.Use(features | item.Marbles, item.Look);
        Draw(item, first, count);
    }

    private void Draw(in Item item, int first, int count)
    {
        item.Mesh.Bind();
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, instances);
        InstanceData.Describe(gl, first * InstanceData.Size);
        gl.FrontFace(item.Mirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        item.Mesh.Draw(item.Part, count);
        gl.FrontFace(FrontFaceDirection.CW);
    }

    /// <summary>Copies the poses of the items to the graphics card, in the items' order.</summary>
    private void Upload(List<Item> items)
    {
        if (items.Count == 0) return;
        if (poses.Length < items.Count) Array.Resize(ref poses, Math.Max(items.Count, poses.Length * 2));
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            poses[i] = new InstanceData(item.Renderer.Transform.ToWorld, item.Look.Row, item.Renderer.ReceiveShadows);
        }

        gl.BindBuffer(BufferTargetARB.ArrayBuffer, instances);
        gl.BufferData<InstanceData>(BufferTargetARB.ArrayBuffer, poses.AsSpan(0, items.Count), BufferUsageARB.StreamDraw);
    }

    public void Dispose() => gl.DeleteBuffer(instances);
}
