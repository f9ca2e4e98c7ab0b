using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Builds the stage (the still geometry of a level, drawn in a few large batches) and keeps it up to date. Parts that change are removed at
/// once and drawn separately. When nothing has changed for a moment, the stage is rebuilt in the background.
/// </summary>
internal sealed class StageKeeper(GL gl, MaterialTable materials) : IDisposable
{
    /// <summary>In seconds. The stage is rebuilt only after nothing has changed for this long.</summary>
    private const double QuietTime = 0.4;

    /// <summary>
    /// In seconds. New objects join the stage after about this long, even if others keep appearing. Otherwise, a track that grows while
    /// marbles roll on it would cast no shadow on the sheet until it is complete.
    /// </summary>
    private const double MaxWaitForNewParts = 0.4;

    /// <summary>In seconds; see <see cref="RejoinDelay"/>. Each time an object moves again, its delay gets longer.</summary>
    private const double FirstRejoinDelay = 0.4, MaxRejoinDelayInEditor = 2, DefaultMaxRejoinDelay = 60;
    private const int RejoinDelayGrowthFactor = 4;

    /// <summary>A stage is huge if it has more triangles than this. Each part counts as <see cref="PartCost"/> more triangles.</summary>
    private const int HugeTriangles = 300_000;
    private const int PartCost = 100;

    /// <summary>The <see cref="SolidField.Budget"/> for a huge stage. A level of 10,000 blocks uses half of it.</summary>
    private const int HugeBudget = 500_000_000;

    /// <summary>These limits save memory. Objects beyond them are drawn separately. A level of 10,000 blocks stays below both.</summary>
    private const int MaxParts = 14_000, MaxTriangles = 900_000;

    /// <summary>How long a starting level waits for a huge stage.</summary>
    private static readonly TimeSpan maxWait = TimeSpan.FromSeconds(1);

    private readonly Dictionary<MeshRenderer, RejoinDelay> rejoinDelays = [];
    private readonly List<StagePart> changedParts = [];

    /// <summary>The materials on the stage, with the shader features that they had when it was built.</summary>
    private readonly List<(MaterialLook Look, string Features)> looks = [];
    private Task<(StageGeometry Geometry, LightVolume Light, PaperSheet Sheet)>? backgroundBuild;
    private List<StagePart> partsInBuild = [];
    private CancellationTokenSource buildCancellation = new();

    /// <summary>The light and sheet of the last stage. If a level restarts, most of them can be reused.</summary>
    private (LightVolume? Light, PaperSheet? Sheet) lastResults;
    private double lastChangeTime, lastNewPartsCheck;
    private int knownRendererCount;

    /// <summary>Whether something in the level has changed. <see cref="RebuildIfNeeded"/> then checks if the stage is affected.</summary>
    private bool mayNeedRebuild;

    /// <summary>Whether a rebuild is needed in any case, because parts were removed from the stage or the last build failed.</summary>
    private bool mustRebuild;
    private bool isStageFull, hadRoughEdges;

    /// <summary>
    /// The limit for the length of a <see cref="RejoinDelay"/>. Low in the editor, so that moved blocks soon rejoin the stage, but not if
    /// the stage is huge: each rebuild would cause stutter.
    /// </summary>
    private double maxRejoinDelay;

    /// <summary>After an object has moved, it must stand still for this time before it may rejoin the stage.</summary>
    private record struct RejoinDelay(double End, double Length, int PoseVersion);

    public GpuStage? Stage { get; private set; }

    /// <summary>Grows whenever the stage changes, so that shadow maps are drawn again.</summary>
    public int Version { get; private set; }

    /// <summary>The colour of the ground that marbles roll on, squared to get linear light. Pale grey if there is no such ground.</summary>
    public Vector3 FloorColor
    {
        get
        {
            foreach (var (look, _) in looks)
                if (SurfaceStyle.Of(look.Material).IsGround) return CameraView.ToLinear(look.Material.Color);
            return new Vector3(0.6f, 0.65f, 0.7f);
        }
    }

    /// <summary>Brings the stage up to date. Must be called once a frame, before anything is drawn.</summary>
    public void Refresh()
    {
        if (!LevelStage.IsActive)
        {
            DropStage();
            return;
        }

        if (LevelStage.IsBuildRequested)
        {
            LevelStage.IsBuildRequested = false;
            rejoinDelays.Clear();
            CancelBackgroundBuild();
            mustRebuild = false;
            BuildForNewLevel();
            return;
        }

        RemoveChangedParts();
        var isQuiet = Clock.RealTime - lastChangeTime > QuietTime;
        if (backgroundBuild is { IsCompleted: true }) FinishBackgroundBuild();
        else if (backgroundBuild == null && mayNeedRebuild && (isQuiet || MustAddNewParts())) RebuildIfNeeded();
    }

    /// <summary>Builds the stage for a level's first frame. A huge one may come later; until then, objects are drawn separately.</summary>
    private void BuildForNewLevel()
    {
        var parts = CollectParts();
        if (!IsHuge(parts))
        {
            Install(Build(parts, SunDirection(), lastResults, Atmosphere.Print));
            return;
        }

        DropStage();
        StartBackgroundBuild(parts);

        // Unlike Wait, WaitAny doesn't throw if the build has failed.
        var isDone = Task.WaitAny([backgroundBuild!], maxWait) == 0;
        if (isDone) FinishBackgroundBuild();
    }

    private static bool IsHuge(List<StagePart> parts) => parts.Sum(part => (long)part.Mesh.TriangleCount + PartCost) > HugeTriangles;

    /// <summary>
    /// Removes all parts from the stage that have changed since it was built. Schedules a check for a rebuild if there are any, or if the
    /// number of renderers has changed.
    /// </summary>
    public void RemoveChangedParts()
    {
        changedParts.Clear();
        foreach (var part in Stage?.Geometry.Parts ?? [])
            if (part.Renderer.StagePart == part && !part.IsUnchanged) changedParts.Add(part);
        foreach (var (look, features) in looks)
        {
            // Called only because it updates this look if the material has changed.
            materials.LookOf(look.Material);
            if (look.Features == features && !look.IsBlended) continue;
            foreach (var part in Stage!.Geometry.Parts)
                if (part.Renderer.StagePart == part && part.Looks.Contains(look)) changedParts.Add(part);
        }

        foreach (var part in changedParts) RemovePart(part);
        if (changedParts.Count == 0 && knownRendererCount == VisibleWorld.Renderers.Count) return;
        knownRendererCount = VisibleWorld.Renderers.Count;
        lastChangeTime = Clock.RealTime;
        mayNeedRebuild = true;
    }

    /// <summary>Removes a part from the stage, so that it is drawn separately. Starts its delay before it may rejoin the stage.</summary>
    private void RemovePart(StagePart part)
    {
        if (part.Renderer.StagePart != part) return;
        part.Renderer.StagePart = null;
        Stage!.Remove(part);
        mustRebuild = true;
        Version++;
        if (!part.Renderer.Running) return;

        var length = rejoinDelays.TryGetValue(part.Renderer, out var previous)
            ? Math.Min(previous.Length * RejoinDelayGrowthFactor, maxRejoinDelay)
            : FirstRejoinDelay;
        rejoinDelays[part.Renderer] = new RejoinDelay(Clock.RealTime + length, length, part.Renderer.Transform.Version);
    }

    /// <summary>Starts a rebuild, but only if it changes the stage: most objects that come and go in a race don't belong to it.</summary>
    private void RebuildIfNeeded()
    {
        mayNeedRebuild = false;
        if (UpdateRejoinDelays() is { } nextEnd)
        {
            // Refresh() rebuilds the stage when the last change was QuietTime ago. With this value, that is when the next delay ends.
            mayNeedRebuild = true;
            lastChangeTime = nextEnd - QuietTime;
        }

        if (!mustRebuild && (isStageFull || !HasNewParts())) return;

        mustRebuild = false;
        StartBackgroundBuild(CollectParts());
    }

    /// <summary>
    /// Whether new objects must join the stage although others still change. Checks this only now and then. In the editor and in huge
    /// levels, such frequent rebuilds would cause stutter.
    /// </summary>
    private bool MustAddNewParts()
    {
        if (Clock.RealTime - lastNewPartsCheck < MaxWaitForNewParts || LevelStage.IsEdited || isStageFull) return false;
        lastNewPartsCheck = Clock.RealTime;
        if (Stage == null || IsHuge(Stage.Geometry.Parts)) return false;

        // Otherwise, objects that still move would count as new as soon as their delay ends.
        UpdateRejoinDelays();
        return HasNewParts();
    }

    private bool HasNewParts() =>
        VisibleWorld.Renderers.Exists(renderer => renderer is MeshRenderer { StagePart: null } candidate && BelongsOnStage(candidate));

    private void StartBackgroundBuild(List<StagePart> parts)
    {
        // Read on this thread, because all of this may change during the build.
        var sun = SunDirection();
        var previous = lastResults;
        var print = Atmosphere.Print;
        var token = buildCancellation.Token;
        partsInBuild = parts;
        backgroundBuild = Background.Run(() => Build(parts, sun, previous, print, token));
    }

    /// <summary>Without this, builds would pile up in the background when a huge level is restarted several times in a row.</summary>
    private void CancelBackgroundBuild()
    {
        buildCancellation.Cancel();
        buildCancellation = new CancellationTokenSource();
        backgroundBuild = null;
    }

    /// <summary>Shows the stage that was built in the background. If the build has failed, it is repeated.</summary>
    private void FinishBackgroundBuild()
    {
        var finished = backgroundBuild!;
        backgroundBuild = null;
        if (finished.IsCompletedSuccessfully)
        {
            Install(finished.Result);
            return;
        }

        mayNeedRebuild = true;
        mustRebuild = true;
        lastChangeTime = Clock.RealTime;

        // If a part has changed while the build was reading it, that explains the error. Only other errors are logged.
        if (partsInBuild.TrueForAll(static part => part.IsUnchanged))
            EngineLog.Exception(finished.Exception!.InnerException ?? finished.Exception);
    }

    /// <summary>Restarts the delay of objects that have moved meanwhile. Returns when the next delay ends, or null if none runs.</summary>
    private double? UpdateRejoinDelays()
    {
        double? nextEnd = null;
        foreach (var (renderer, delay) in rejoinDelays)
        {
            if (!renderer.IsAlive)
            {
                rejoinDelays.Remove(renderer);
                continue;
            }

            if (!renderer.Running || renderer.StagePart != null) continue;
            var end = delay.End;
            var hasMoved = renderer.Transform.Version != delay.PoseVersion;
            if (end <= Clock.RealTime && hasMoved)
            {
                end = Clock.RealTime + FirstRejoinDelay;
                rejoinDelays[renderer] = delay with { End = end, PoseVersion = renderer.Transform.Version };
            }

            if (end > Clock.RealTime) nextEnd = Math.Min(nextEnd ?? end, end);
        }

        return nextEnd;
    }

    /// <summary>Finds everything that belongs on the stage, up to its limits.</summary>
    private List<StagePart> CollectParts()
    {
        var parts = new List<StagePart>();
        var triangles = 0L;
        isStageFull = false;
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer meshRenderer || !BelongsOnStage(meshRenderer)) continue;
            triangles += meshRenderer.Mesh!.TriangleCount;
            isStageFull = parts.Count == MaxParts || triangles > MaxTriangles;
            if (isStageFull) break;
            parts.Add(new StagePart(meshRenderer, meshRenderer.Mesh, materials));
        }

        return parts;
    }

    /// <summary>Whether an object stands still, is opaque, and is neither huge nor very far away.</summary>
    private bool BelongsOnStage(MeshRenderer renderer)
    {
        if (renderer.KeepsMoving || renderer.Mesh is null || renderer.DrawnMaterials.Length == 0) return false;
        var hasMovedRecently = rejoinDelays.TryGetValue(renderer, out var delay) && delay.End > Clock.RealTime;
        if (hasMovedRecently) return false;
        foreach (var material in renderer.DrawnMaterials)
            if (materials.LookOf(material) is { IsBlended: true } or { IsCutout: true }) return false;
        return !IsMovedByPhysics(renderer) && SolidField.CanHold(renderer.Bounds);
    }

    private static bool IsMovedByPhysics(MeshRenderer renderer) =>
        renderer.GetComponentInParent<Physics.Rigidbody>() is { IsKinematic: false };

    /// <summary>Returns the direction towards the sun. A low sun is raised, because its shadows would be too long.</summary>
    private static Vector3 SunDirection()
    {
        Vector3 direction = SceneLights.Sun(uint.MaxValue) is { } sun ? -sun.Transform.Forward : Light.SunRotation * -Maths.Vector3.Forward;
        var isHighEnough = direction.Y > SceneLights.MinSunHeight;
        return isHighEnough ? direction : Vector3.Normalize(direction with { Y = SceneLights.MinSunHeight });
    }

    /// <summary>Computes the stage's geometry, light and sheet. May run on another thread.</summary>
    /// <param name="previous">The results of the last build. Unchanged parts of them are reused.</param>
    private static (StageGeometry, LightVolume, PaperSheet) Build(
        List<StagePart> parts, Vector3 sun, (LightVolume? Light, PaperSheet? Sheet) previous, PaperPrint print,
        CancellationToken cancellation = default)
    {
        if (parts.Count == 0) return (new StageGeometry { Parts = parts }, null!, null!);
        MiterJoints.Find(parts);
        FlushTops.Separate(parts);
        var light = Task.Run(() => LightVolume.Bake(parts, sun, previous.Light));
        var field = IsHuge(parts) ? new SolidField(HugeBudget) : new SolidField();
        foreach (var part in parts)
        {
            if (part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) is { } box) field.Add(new(box.Min, box.Max, Part: part));
            else if (SolidMesh.Of(part) is { } mesh) field.Add(new(part.Bounds.Min, part.Bounds.Max, mesh, part));
        }

        var geometry = StageWriter.Write(parts, field, cancellation);
        var sheet = PaperSheet.Draw(parts, geometry, sun, print, previous.Sheet);
        return (geometry, light.Result, sheet);
    }

    /// <summary>Replaces the stage with a new one.</summary>
    private void Install((StageGeometry Geometry, LightVolume Light, PaperSheet Sheet) stage)
    {
        partsInBuild = [];
        DropStage();
        var parts = stage.Geometry.Parts;
        if (parts.Count == 0) return;

        var hasRoughEdges = stage.Geometry.HasRoughEdges;
        if (hasRoughEdges && !hadRoughEdges) EngineLog.Warning("Too much lies close together; some edges are drawn plainly.");
        hadRoughEdges = hasRoughEdges;
        maxRejoinDelay = LevelStage.IsEdited && !IsHuge(parts) ? MaxRejoinDelayInEditor : DefaultMaxRejoinDelay;
        lastResults = (stage.Light, stage.Sheet);
        Stage = new GpuStage(gl, stage.Geometry, stage.Light, stage.Sheet);
        foreach (var part in parts) part.Renderer.StagePart = part;

        // RemoveChangedParts() compares the features with these to detect changed materials.
        foreach (var look in parts.SelectMany(part => part.Looks).Distinct()) looks.Add((look, look.Features));
        knownRendererCount = VisibleWorld.Renderers.Count;
        Version++;

        // Some parts may have changed during the build.
        RemoveChangedParts();
    }

    private void DropStage()
    {
        if (Stage == null) return;
        foreach (var part in Stage.Geometry.Parts)
            if (part.Renderer.StagePart == part) part.Renderer.StagePart = null;
        Stage.Dispose();
        Stage = null;
        looks.Clear();
        changedParts.Clear();
        Version++;
    }

    public void Dispose()
    {
        CancelBackgroundBuild();
        DropStage();
    }
}
