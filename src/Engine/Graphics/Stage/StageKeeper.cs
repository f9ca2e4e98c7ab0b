using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Gathers the stage (the still geometry of a level) and keeps it up to date. Whatever changes is taken out at once and drawn on its
/// own. When nothing has changed for a moment, the stage is gathered again in the background.
/// </summary>
internal sealed class StageKeeper(GL gl, MaterialTable materials) : IDisposable
{
    private const double FirstRest = 0.4;

    /// <summary>In triangles, plus <see cref="PartCost"/> for each part. A starting level doesn't wait long for a larger stage.</summary>
    private const int Huge = 300_000;
    private const int PartCost = 100;

    /// <summary>The steps of <see cref="SolidField.Work"/> for a huge stage. A level of 10,000 blocks needs half of them.</summary>
    private const int HugeSteps = 500_000_000;

    /// <summary>
    /// Things beyond these two limits are drawn on their own, because the stage needs much memory: it holds each corner several times.
    /// 10,000 blocks stay below both.
    /// </summary>
    private const int MostParts = 14_000;
    private const int MostTriangles = 900_000;

    private static readonly TimeSpan patience = TimeSpan.FromSeconds(1);

    private readonly Dictionary<MeshRenderer, Unrest> restless = [];
    private readonly List<StagePart> changed = [];
    private readonly List<(MaterialLook Look, string Features)> looks = [];
    private Task<(StageGeometry Geometry, LightVolume Light, PaperSheet Sheet)>? work;
    private List<StagePart> workParts = [];
    private CancellationTokenSource unwanted = new();

    /// <summary>The light and sheet of the last stage. A level that restarts can use them again, which saves most of the work.</summary>
    private (LightVolume? Light, PaperSheet? Sheet) last;
    private double quietSince;
    private int knownRenderers;
    private bool stale, hasGaps, wasRough, isFull;

    /// <summary>
    /// In seconds. The longest rest that a thing needs before it rejoins the stage. Short in the editor, where an author moves the same
    /// block again and again, but not for a huge stage: gathering it so often would make the game stutter.
    /// </summary>
    private double longestRest;

    /// <summary>Things that keep moving must rest longer each time before they count as standing.</summary>
    /// <param name="Pose">The transform's version when it was last looked at.</param>
    private record struct Unrest(double Until, double Rest, int Pose);

    public GpuStage? Stage { get; private set; }

    /// <summary>Grows whenever the stage changes, so that shadow maps are drawn again.</summary>
    public int Version { get; private set; }

    /// <summary>The squared colour of the ground that marbles roll on; a pale grey if the level has no such ground.</summary>
    public Vector3 FloorColor
    {
        get
        {
            foreach (var (look, _) in looks)
                if (SurfaceStyle.Of(look.Material).IsGround) return CameraView.Squared(look.Material.Color);
            return new Vector3(0.6f, 0.65f, 0.7f);
        }
    }

    /// <summary>Once a frame, before anything is drawn.</summary>
    public void Refresh()
    {
        if (!StillWorld.IsGathered)
        {
            Drop();
            return;
        }

        if (StillWorld.Requested)
        {
            StillWorld.Requested = false;
            restless.Clear();
            GiveUpWork();
            hasGaps = false;
            GatherFirst();
            return;
        }

        FindChanges();
        if (work is { IsCompleted: true }) FinishWork();
        else if (work == null && stale && Clock.RealTime - quietSince > FirstRest) Renew();
    }

    /// <summary>Waits for the stage, but not long if it is huge: until it is ready, everything is drawn on its own.</summary>
    private void GatherFirst()
    {
        var parts = Collect();
        if (!IsHuge(parts))
        {
            Install(Build(parts, SunDirection(), last, Atmosphere.Print));
            return;
        }

        Drop();
        BeginWork(parts);
        if (Task.WaitAny([work!], patience) == 0) FinishWork();
    }

    private static bool IsHuge(List<StagePart> parts) => parts.Sum(part => (long)part.Mesh.TriangleCount + PartCost) > Huge;

    /// <summary>Takes everything out of the stage that has changed since it was gathered.</summary>
    public void FindChanges()
    {
        changed.Clear();
        foreach (var part in Stage?.Geometry.Parts ?? [])
            if (part.Renderer.OnStage == part && !part.IsUnchanged) changed.Add(part);
        foreach (var (look, features) in looks)
        {
            materials.Look(look.Material);
            if (look.Features == features && !look.IsBlended) continue;
            foreach (var part in Stage!.Geometry.Parts)
                if (part.Renderer.OnStage == part && part.Looks.Contains(look)) changed.Add(part);
        }

        foreach (var part in changed) Remove(part);
        if (changed.Count == 0 && knownRenderers == VisibleWorld.Renderers.Count) return;
        knownRenderers = VisibleWorld.Renderers.Count;
        quietSince = Clock.RealTime;
        stale = true;
    }

    private void Remove(StagePart part)
    {
        if (part.Renderer.OnStage != part) return;
        part.Renderer.OnStage = null;
        Stage!.Remove(part);
        hasGaps = true;
        Version++;
        if (!part.Renderer.Running) return;

        var rest = restless.TryGetValue(part.Renderer, out var unrest) ? Math.Min(unrest.Rest * 4, longestRest) : FirstRest;
        restless[part.Renderer] = new Unrest(Clock.RealTime + rest, rest, part.Renderer.Transform.Version);
    }

    /// <summary>Gathers the stage again, but only if that changes it: most things that come and go in a race aren't part of it.</summary>
    private void Renew()
    {
        stale = false;
        WatchRestless();
        if (!hasGaps && isFull) return;
        if (!hasGaps && !VisibleWorld.Renderers.Exists(renderer => renderer is MeshRenderer { OnStage: null } shown && Belongs(shown)))
            return;

        hasGaps = false;
        BeginWork(Collect());
    }

    private void BeginWork(List<StagePart> parts)
    {
        var sun = SunDirection();
        var before = last;
        var print = Atmosphere.Print;
        var token = unwanted.Token;
        workParts = parts;
        work = Background.Run(() => Build(parts, sun, before, print, token));
    }

    /// <summary>Without this, each quick restart of a huge level would leave another stage being gathered in the background.</summary>
    private void GiveUpWork()
    {
        unwanted.Cancel();
        unwanted = new CancellationTokenSource();
        work = null;
    }

    private void FinishWork()
    {
        var done = work!;
        work = null;
        if (done.IsCompletedSuccessfully)
        {
            Install(done.Result);
            return;
        }

        // The stage will be gathered again. If a part was changed while it was being read, that explains the error, and nothing is logged.
        stale = true;
        hasGaps = true;
        quietSince = Clock.RealTime;
        if (workParts.TrueForAll(static part => part.IsUnchanged)) EngineLog.Exception(done.Exception!.InnerException ?? done.Exception);
    }

    /// <summary>Things that have moved again since they were last looked at have to rest once more.</summary>
    private void WatchRestless()
    {
        var next = double.MaxValue;
        foreach (var (renderer, unrest) in restless)
        {
            if (!renderer.IsAlive) restless.Remove(renderer);
            if (!renderer.Running || renderer.OnStage != null) continue;
            var until = unrest.Until;
            if (until <= Clock.RealTime && renderer.Transform.Version != unrest.Pose)
            {
                until = Clock.RealTime + FirstRest;
                restless[renderer] = unrest with { Until = until, Pose = renderer.Transform.Version };
            }

            if (until > Clock.RealTime) next = Math.Min(next, until);
        }

        if (next < double.MaxValue)
        {
            stale = true;
            quietSince = next - FirstRest;
        }
    }

    private List<StagePart> Collect()
    {
        var parts = new List<StagePart>();
        var triangles = 0L;
        isFull = false;
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer shown || !Belongs(shown)) continue;
            triangles += shown.Mesh!.TriangleCount;
            isFull = parts.Count == MostParts || triangles > MostTriangles;
            if (isFull) break;
            parts.Add(new StagePart(shown, shown.Mesh, materials));
        }

        return parts;
    }

    private bool Belongs(MeshRenderer renderer)
    {
        if (renderer.Restless || renderer.Mesh is null || renderer.DrawnMaterials.Length == 0) return false;
        if (restless.TryGetValue(renderer, out var unrest) && unrest.Until > Clock.RealTime) return false;
        foreach (var material in renderer.DrawnMaterials)
            if (materials.Look(material) is { IsBlended: true } or { IsCutout: true }) return false;
        return !Moves(renderer) && SolidField.Holds(renderer.Bounds);
    }

    /// <summary>Bodies that fall and roll never belong to the stage.</summary>
    private static bool Moves(MeshRenderer renderer) => renderer.GetComponentInParent<Physics.Rigidbody>() is { IsKinematic: false };

    private static Vector3 SunDirection()
    {
        Vector3 way = SceneLights.Sun(uint.MaxValue) is { } sun ? -sun.Transform.Forward : Light.SunRotation * -Maths.Vector3.Forward;
        return way.Y > 0.25f ? way : Vector3.Normalize(way with { Y = 0.25f });
    }

    private static (StageGeometry, LightVolume, PaperSheet) Build(
        List<StagePart> parts, Vector3 sun, (LightVolume? Light, PaperSheet? Sheet) before, PaperPrint print,
        CancellationToken unwanted = default)
    {
        if (parts.Count == 0) return (new StageGeometry { Parts = parts }, null!, null!);
        var light = Task.Run(() => LightVolume.Bake(parts, sun, before.Light));
        var field = IsHuge(parts) ? new SolidField(HugeSteps) : new SolidField();
        foreach (var part in parts)
        {
            if (part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) is { } box) field.Add(new(box.Min, box.Max));
            else if (SolidMesh.Of(part) is { } mesh) field.Add(new(part.Bounds.Min, part.Bounds.Max, mesh));
        }

        var geometry = StageWriter.Write(parts, field, unwanted);
        var sheet = PaperSheet.Draw(parts, geometry, sun, print, before.Sheet);
        return (geometry, light.Result, sheet);
    }

    private void Install((StageGeometry Geometry, LightVolume Light, PaperSheet Sheet) made)
    {
        workParts = [];
        Drop();
        if (made.Geometry.Parts.Count == 0) return;
        if (made.Geometry.IsRough && !wasRough) EngineLog.Warning("Too much lies close together; some edges are drawn plainly.");
        wasRough = made.Geometry.IsRough;
        longestRest = StillWorld.IsEdited && !IsHuge(made.Geometry.Parts) ? 2 : 60;
        last = (made.Light, made.Sheet);
        Stage = new GpuStage(gl, made.Geometry, made.Light, made.Sheet);
        foreach (var part in made.Geometry.Parts) part.Renderer.OnStage = part;
        looks.AddRange(made.Geometry.Parts.SelectMany(part => part.Looks).Distinct().Select(look => (look, look.Features)));
        knownRenderers = VisibleWorld.Renderers.Count;
        Version++;

        // Some things may have moved while the stage was being gathered.
        FindChanges();
    }

    private void Drop()
    {
        if (Stage == null) return;
        foreach (var part in Stage.Geometry.Parts)
            if (part.Renderer.OnStage == part) part.Renderer.OnStage = null;
        Stage.Dispose();
        Stage = null;
        looks.Clear();
        changed.Clear();
        Version++;
    }

    public void Dispose()
    {
        GiveUpWork();
        Drop();
    }
}
