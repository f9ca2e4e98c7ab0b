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
    /// <summary>
    /// In seconds. How long a thing must rest after it has moved for the first time, and how long nothing may change before the stage is
    /// gathered again.
    /// </summary>
    private const double FirstRest = 0.4;

    /// <summary>How many times longer a thing must rest each time that it has moved again.</summary>
    private const int RestGrowth = 4;
    private const double MaxRestIfEdited = 2;
    private const double DefaultMaxRest = 60;

    /// <summary>In triangles, plus <see cref="PartCost"/> for each part. A starting level doesn't wait long for a larger stage.</summary>
    private const int Huge = 300_000;
    private const int PartCost = 100;

    /// <summary>The steps of <see cref="SolidField.Work"/> for a huge stage. A level of 10,000 blocks needs half of them.</summary>
    private const int HugeSteps = 500_000_000;

    /// <summary>
    /// Things beyond these two limits are drawn on their own, because the stage needs much memory: it holds each corner several times.
    /// 10,000 blocks stay below both.
    /// </summary>
    private const int MaxParts = 14_000;
    private const int MaxTriangles = 900_000;

    private static readonly TimeSpan maxWait = TimeSpan.FromSeconds(1);

    private readonly Dictionary<MeshRenderer, Rest> rests = [];
    private readonly List<StagePart> changed = [];
    private readonly List<(MaterialLook Look, string Features)> looks = [];
    private Task<(StageGeometry Geometry, LightVolume Light, PaperSheet Sheet)>? work;
    private List<StagePart> workParts = [];
    private CancellationTokenSource unwanted = new();

    /// <summary>The light and sheet of the last stage. A level that restarts can use them again, which saves most of the work.</summary>
    private (LightVolume? Light, PaperSheet? Sheet) lastResults;
    private double quietSince;
    private int knownRenderers;

    /// <summary>Whether something may have changed since the stage was last gathered.</summary>
    private bool isStale;

    /// <summary>Whether something was taken out of the stage.</summary>
    private bool hasGaps;
    private bool wasRough, isFull;

    /// <summary>
    /// In seconds. The longest rest that a thing needs before it rejoins the stage. Short in the editor, where an author moves the same
    /// block again and again, but not for a huge stage: gathering it so often would make the game stutter.
    /// </summary>
    private double maxRest;

    /// <summary>Things that keep moving must rest longer each time before they count as standing.</summary>
    /// <param name="Until">When the thing may rejoin the stage.</param>
    /// <param name="Length">How long it had to rest after it moved last.</param>
    /// <param name="Pose">The transform's version when it was last looked at.</param>
    private record struct Rest(double Until, double Length, int Pose);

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

    /// <summary>Brings the stage up to date. To be called once a frame, before anything is drawn.</summary>
    public void Refresh()
    {
        if (!StillWorld.IsGathered)
        {
            DropStage();
            return;
        }

        if (StillWorld.Requested)
        {
            StillWorld.Requested = false;
            rests.Clear();
            GiveUpWork();
            hasGaps = false;
            GatherFirst();
            return;
        }

        TakeOutChanged();
        var isQuiet = Clock.RealTime - quietSince > FirstRest;
        if (work is { IsCompleted: true }) FinishWork();
        else if (work == null && isStale && isQuiet) GatherAgain();
    }

    /// <summary>Waits for the stage, but not long if it is huge: until it is ready, everything is drawn on its own.</summary>
    private void GatherFirst()
    {
        var parts = CollectParts();
        if (!IsHuge(parts))
        {
            Install(Build(parts, SunDirection(), lastResults, Atmosphere.Print));
            return;
        }

        DropStage();
        BeginWork(parts);
        var isDone = Task.WaitAny([work!], maxWait) == 0;
        if (isDone) FinishWork();
    }

    private static bool IsHuge(List<StagePart> parts) => parts.Sum(part => (long)part.Mesh.TriangleCount + PartCost) > Huge;

    /// <summary>Takes everything out of the stage that has changed since it was gathered.</summary>
    public void TakeOutChanged()
    {
        changed.Clear();
        foreach (var part in Stage?.Geometry.Parts ?? [])
            if (part.Renderer.OnStage == part && !part.IsUnchanged) changed.Add(part);
        foreach (var (look, features) in looks)
        {
            // Reads the material again if it has changed.
            materials.LookOf(look.Material);
            if (look.Features == features && !look.IsBlended) continue;
            foreach (var part in Stage!.Geometry.Parts)
                if (part.Renderer.OnStage == part && part.Looks.Contains(look)) changed.Add(part);
        }

        foreach (var part in changed) TakeOut(part);
        if (changed.Count == 0 && knownRenderers == VisibleWorld.Renderers.Count) return;
        knownRenderers = VisibleWorld.Renderers.Count;
        quietSince = Clock.RealTime;
        isStale = true;
    }

    /// <summary>Has a part drawn on its own from now on. It may rejoin the stage when it has rested.</summary>
    private void TakeOut(StagePart part)
    {
        if (part.Renderer.OnStage != part) return;
        part.Renderer.OnStage = null;
        Stage!.Remove(part);
        hasGaps = true;
        Version++;
        if (!part.Renderer.Running) return;

        var restLength = rests.TryGetValue(part.Renderer, out var lastRest)
            ? Math.Min(lastRest.Length * RestGrowth, maxRest)
            : FirstRest;
        rests[part.Renderer] = new Rest(Clock.RealTime + restLength, restLength, part.Renderer.Transform.Version);
    }

    /// <summary>Gathers the stage again, but only if that changes it: most things that come and go in a race aren't part of it.</summary>
    private void GatherAgain()
    {
        isStale = false;
        ProlongRests();
        if (!hasGaps && (isFull || !HasNewParts())) return;

        hasGaps = false;
        BeginWork(CollectParts());
    }

    private bool HasNewParts() =>
        VisibleWorld.Renderers.Exists(renderer => renderer is MeshRenderer { OnStage: null } meshRenderer && BelongsOnStage(meshRenderer));

    private void BeginWork(List<StagePart> parts)
    {
        // Read now, because all of this may change while the work goes on.
        var sun = SunDirection();
        var previous = lastResults;
        var print = Atmosphere.Print;
        var token = unwanted.Token;
        workParts = parts;
        work = Background.Run(() => Build(parts, sun, previous, print, token));
    }

    /// <summary>Without this, each quick restart of a huge level would leave another stage being gathered in the background.</summary>
    private void GiveUpWork()
    {
        unwanted.Cancel();
        unwanted = new CancellationTokenSource();
        work = null;
    }

    /// <summary>Shows the stage that was gathered in the background.</summary>
    private void FinishWork()
    {
        var finished = work!;
        work = null;
        if (finished.IsCompletedSuccessfully)
        {
            Install(finished.Result);
            return;
        }

        // The stage will be gathered again. If a part was changed while it was being read, that explains the error, and nothing is logged.
        isStale = true;
        hasGaps = true;
        quietSince = Clock.RealTime;
        if (workParts.TrueForAll(static part => part.IsUnchanged))
            EngineLog.Exception(finished.Exception!.InnerException ?? finished.Exception);
    }

    /// <summary>Things that have moved again since they were last looked at have to rest once more.</summary>
    private void ProlongRests()
    {
        var nextEnd = double.MaxValue;
        foreach (var (renderer, rest) in rests)
        {
            if (!renderer.IsAlive) rests.Remove(renderer);
            if (!renderer.Running || renderer.OnStage != null) continue;
            var until = rest.Until;
            var hasMoved = renderer.Transform.Version != rest.Pose;
            if (until <= Clock.RealTime && hasMoved)
            {
                until = Clock.RealTime + FirstRest;
                rests[renderer] = rest with { Until = until, Pose = renderer.Transform.Version };
            }

            if (until > Clock.RealTime) nextEnd = Math.Min(nextEnd, until);
        }

        if (nextEnd < double.MaxValue)
        {
            // With this, the stage is gathered again as soon as the next thing has rested.
            isStale = true;
            quietSince = nextEnd - FirstRest;
        }
    }

    /// <summary>Finds everything that stands still, up to the limits of the stage.</summary>
    private List<StagePart> CollectParts()
    {
        var parts = new List<StagePart>();
        var triangles = 0L;
        isFull = false;
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer meshRenderer || !BelongsOnStage(meshRenderer)) continue;
            triangles += meshRenderer.Mesh!.TriangleCount;
            isFull = parts.Count == MaxParts || triangles > MaxTriangles;
            if (isFull) break;
            parts.Add(new StagePart(meshRenderer, meshRenderer.Mesh, materials));
        }

        return parts;
    }

    private bool BelongsOnStage(MeshRenderer renderer)
    {
        if (renderer.KeepsMoving || renderer.Mesh is null || renderer.DrawnMaterials.Length == 0) return false;
        var mustRest = rests.TryGetValue(renderer, out var rest) && rest.Until > Clock.RealTime;
        if (mustRest) return false;
        foreach (var material in renderer.DrawnMaterials)
            if (materials.LookOf(material) is { IsBlended: true } or { IsCutout: true }) return false;
        return !Moves(renderer) && SolidField.CanHold(renderer.Bounds);
    }

    /// <summary>Bodies that fall and roll never belong to the stage.</summary>
    private static bool Moves(MeshRenderer renderer) => renderer.GetComponentInParent<Physics.Rigidbody>() is { IsKinematic: false };

    /// <summary>The direction towards the sun. A low sun is raised, because its shadows would be too long.</summary>
    private static Vector3 SunDirection()
    {
        Vector3 direction = SceneLights.Sun(uint.MaxValue) is { } sun ? -sun.Transform.Forward : Light.SunRotation * -Maths.Vector3.Forward;
        var isHighEnough = direction.Y > SceneLights.MinSunHeight;
        return isHighEnough ? direction : Vector3.Normalize(direction with { Y = SceneLights.MinSunHeight });
    }

    /// <summary>Makes everything that the graphics card needs for the stage. May run on another thread.</summary>
    private static (StageGeometry, LightVolume, PaperSheet) Build(
        List<StagePart> parts, Vector3 sun, (LightVolume? Light, PaperSheet? Sheet) previous, PaperPrint print,
        CancellationToken unwanted = default)
    {
        if (parts.Count == 0) return (new StageGeometry { Parts = parts }, null!, null!);
        var light = Task.Run(() => LightVolume.Bake(parts, sun, previous.Light));
        var field = IsHuge(parts) ? new SolidField(HugeSteps) : new SolidField();
        foreach (var part in parts)
        {
            if (part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) is { } box) field.Add(new(box.Min, box.Max));
            else if (SolidMesh.Of(part) is { } mesh) field.Add(new(part.Bounds.Min, part.Bounds.Max, mesh));
        }

        var geometry = StageWriter.Write(parts, field, unwanted);
        var sheet = PaperSheet.Draw(parts, geometry, sun, print, previous.Sheet);
        return (geometry, light.Result, sheet);
    }

    /// <summary>Replaces the stage with a new one.</summary>
    private void Install((StageGeometry Geometry, LightVolume Light, PaperSheet Sheet) stage)
    {
        workParts = [];
        DropStage();
        if (stage.Geometry.Parts.Count == 0) return;
        if (stage.Geometry.IsRough && !wasRough) EngineLog.Warning("Too much lies close together; some edges are drawn plainly.");
        wasRough = stage.Geometry.IsRough;
        maxRest = StillWorld.IsEdited && !IsHuge(stage.Geometry.Parts) ? MaxRestIfEdited : DefaultMaxRest;
        lastResults = (stage.Light, stage.Sheet);
        Stage = new GpuStage(gl, stage.Geometry, stage.Light, stage.Sheet);
        foreach (var part in stage.Geometry.Parts) part.Renderer.OnStage = part;
        foreach (var look in stage.Geometry.Parts.SelectMany(part => part.Looks).Distinct()) looks.Add((look, look.Features));
        knownRenderers = VisibleWorld.Renderers.Count;
        Version++;

        // Some things may have moved while the stage was being gathered.
        TakeOutChanged();
    }

    private void DropStage()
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
        DropStage();
    }
}
