using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws all meshes outside the stage (a level's static geometry), such as moving objects.</summary>
internal sealed class ObjectPainter(GL gl, MeshStore meshes, MaterialTable materials, SurfaceBinder surfaces, LooseMeshes loose)
    : IDisposable
{
    /// <summary>The window's picture stores its glow in the alpha channel. Special shaders add this fraction of their alpha.</summary>
    private const float GlowFraction = 0.35f;
    private readonly uint instances = gl.GenBuffer();
    private readonly List<Item> opaque = [];
    private readonly List<Item> blended = [];
    private readonly MarbleShade shade = new();
    private InstanceData[] poses = new InstanceData[64];

    /// <summary>One submesh with its material.</summary>
    /// <param name="Group">Items with the same group can share a draw call; see <see cref="GroupOf"/>.</param>
    private readonly record struct Item(long Group, float Depth, GpuMesh Mesh, int Part, MaterialLook Look, MeshRenderer Renderer,
        bool Mirrored, SurfaceFeatures MarbleFeatures);

    /// <summary>Finds all objects that are visible in the view.</summary>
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

            // Skips objects that would take too long to draw. Special shaders are slower than the usual one.
            var hasSpecialShader = renderer.DrawnMaterials is [var first, ..] && materials.LookOf(first).Special != null;
            if (view.Overdraw.TryAdd(bounds, mesh, renderer.Transform.ToWorld, hasSpecialShader))
                Add(renderer, mesh, bounds, view, marbles.Features);
        }

        // Opaque items are sorted by group, then front to back, so that hidden pixels are skipped. Blended ones must go back to front.
        opaque.Sort(static (a, b) => a.Group != b.Group ? a.Group.CompareTo(b.Group) : a.Depth.CompareTo(b.Depth));
        blended.Sort(static (a, b) => a.Look.Queue != b.Look.Queue ? a.Look.Queue.CompareTo(b.Look.Queue) : b.Depth.CompareTo(a.Depth));
    }

    /// <summary>Adds each submesh to the opaque or the blended items.</summary>
    /// <param name="marbleFeatures">The shader features for surfaces with marble shadows.</param>
    private void Add(MeshRenderer renderer, Mesh mesh, Bounds bounds, CameraView view, SurfaceFeatures marbleFeatures)
    {
        var stored = meshes.Get(mesh);
        var depth = Vector3.Dot(bounds.center - (Vector3)view.Eye, view.Forward);
        var mirrored = renderer.Transform.ToWorld.GetDeterminant() < 0;
        var hasMarbleShadow = shade.AddIfDarkened(bounds);
        var assigned = renderer.DrawnMaterials;
        for (var part = 0; part < stored.Parts.Count; part++)
        {
            var hasNoMaterial = assigned.Length > 0 && part >= assigned.Length;
            if (stored.Parts[part].Count == 0 || hasNoMaterial) continue;
            var look = materials.LookOf(assigned.Length > 0 ? assigned[part] : null);

            // Only the plain shader is always compiled both with and without marble shadows. For the others, compiling a second variant in
            // the middle of a race would cause a hitch.
            var usesMarbleFeatures = hasMarbleShadow || !look.IsPlain;
            var group = GroupOf(look, usesMarbleFeatures, stored.Id, part, mirrored);
            var item = new Item(group, depth, stored, part, look, renderer, mirrored, usesMarbleFeatures ? marbleFeatures : 0);
            (look.IsBlended ? blended : opaque).Add(item);
        }
    }

    /// <summary>
    /// Returns a sort key that is equal for all items that can share a draw call. State that is expensive to change has the highest bits
    /// (first the shader, then the mesh), so that it changes least often in the sorted list.
    /// </summary>
    private static long GroupOf(MaterialLook look, bool usesMarbleFeatures, int mesh, int part, bool mirrored)
    {
        var material = look.IsPlain ? 0 : look.Index + 1;
        return (long)material << 45 | (usesMarbleFeatures ? 1L : 0) << 44 | (long)mesh << 12 | (long)(part & 1023) << 1
            | (mirrored ? 1L : 0);
    }

    public void DrawOpaque(SurfaceFeatures features)
    {
        Upload(opaque);
        gl.Disable(EnableCap.Blend);

        // One draw call for each run of items in the same group. Runs longer than MaxInstances take several calls.
        for (var start = 0; start < opaque.Count;)
        {
            var end = start + 1;
            var maxEnd = Math.Min(start + opaque[start].Mesh.MaxInstances, opaque.Count);
            while (end < maxEnd && opaque[end].Group == opaque[start].Group) end++;
            Draw(opaque[start], features, start, end - start);
            start = end;
        }
    }

    /// <summary>Draws the transparent items, each with its own draw call.</summary>
    /// <param name="glows">Whether the picture gets a glow later. Glowing items then write it into the alpha channel.</param>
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
            if (look.Special == null) Draw(blended[i], features | SurfaceFeatures.Alpha, i, count: 1);
            else DrawSpecial(blended[i], features, i, glows);
        }

        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
    }

    /// <summary>Draws an item with a special shader, and then its glow.</summary>
    private void DrawSpecial(in Item item, SurfaceFeatures features, int index, bool glows)
    {
        gl.Disable(EnableCap.CullFace);
        surfaces.UseSpecial(features, item.Look, item.Renderer.Mesh!, glowing: false);
        Draw(item, index, count: 1);
        if (glows)
        {
            // Additive blending for the colour. The picture's alpha channel stores the glow, and gets GlowFraction of the shader's alpha.
            gl.BlendColor(0, 0, 0, GlowFraction);
            gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.One, BlendingFactor.ConstantAlpha, BlendingFactor.One);
            surfaces.UseSpecial(features, item.Look, item.Renderer.Mesh!, glowing: true);
            Draw(item, index, count: 1);
        }

        gl.Enable(EnableCap.CullFace);
    }

    private void Draw(in Item item, SurfaceFeatures features, int first, int count)
    {
        surfaces.Use(features | item.MarbleFeatures, item.Look);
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

    /// <summary>Uploads the poses and materials of the items, in the same order.</summary>
    private void Upload(List<Item> items)
    {
        if (items.Count == 0) return;
        if (poses.Length < items.Count) Array.Resize(ref poses, Math.Max(items.Count, poses.Length * 2));
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            poses[i] = new InstanceData(item.Renderer.Transform.ToWorld, item.Look.Index, item.Renderer.ReceiveShadows);
            if (item.Look.HasTiles) poses[i].UvFit = item.Mesh.TileFit;
        }

        gl.BindBuffer(BufferTargetARB.ArrayBuffer, instances);
        gl.BufferData<InstanceData>(BufferTargetARB.ArrayBuffer, poses.AsSpan(0, items.Count), BufferUsageARB.StreamDraw);
    }

    public void Dispose() => gl.DeleteBuffer(instances);
}
