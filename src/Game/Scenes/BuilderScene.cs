using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Templates;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;

namespace Rollendra.Game.Scenes;

/// <summary>The level editor. The blocks that are edited lie below the object "Editor", and everything else lies beside it.</summary>
public static class BuilderScene
{
    public const string Name = "Builder";

    /// <summary>In degrees.</summary>
    private const float ThumbnailFieldOfView = 35;

    /// <summary>As a multiple of the camera's distance in a race.</summary>
    private const float ThumbnailDistance = 1.3f;

    public static void Build()
    {
        UiTheme.Work.UseInScene();
        Light.MakeSun();
        Atmosphere.Fog = false;

        var builder = new SceneObject("Editor") { Tag = Tags.InGameEditor }.AddComponent<BuilderManager>();
        builder.tools = AddTools();
        builder.backup = new SceneObject("Backup").AddComponent<BuilderBackup>();
        builder.levelPreviewSnapshot = AddThumbnailCamera();
        AddBlockCameras();
        var materialPictures = new SceneObject("Material Camera").AddComponent<MaterialSnap>();
        builder.OnLoaded += materialPictures.Forget;
        AddControls(builder.tools, builder.backup);
        Widgets.View<Toasts>();
        new SceneObject("Upload").AddComponent<UploadDialog>();
        AddInterface();
    }

    private static void AddInterface()
    {
        var panels = Widgets.View<BuilderUi>();
        var frame = Widgets.View<GameNavigation>().GoingBackOnEscape();
        frame.SceneObject.AddComponent<EditorMenu>().Ui = panels.SceneObject;
        panels.settings = frame.AddPage<EditorOptionsPage>();
    }

    private static EditorTools AddTools()
    {
        var tools = EditorTools.Create("Editor Tools");

        // The editor first shows a level from the direction from which players will see it.
        tools.Camera.TurnTo(Quaternion.LookRotation(-LevelSceneTemplates.ChaseOffset));
        new SceneObject("Camera Manager") { Tag = Tags.CameraManager }.AddComponent<CameraManager>()[PlayerSlot.P1] = tools.Camera.Camera;
        return tools;
    }

    private static void AddControls(EditorTools tools, BuilderBackup backup)
    {
        var controls = new SceneObject("Controls");
        var cameraControls = controls.AddComponent<CameraControls>();
        cameraControls.tools = tools;
        controls.AddComponent<KeyboardListener>().CameraControls = cameraControls;
        controls.AddComponent<ContextMenu>();
        controls.AddComponent<InterruptQuit>().OnGivenUp += backup.BackUpNow;
    }

    private static LevelPreviewSnapshot AddThumbnailCamera()
    {
        var cameraObject = new SceneObject("Thumbnail Camera");
        var follow = cameraObject.AddComponent<Follow>();
        follow.Offset = LevelSceneTemplates.ChaseOffset;
        follow.OffsetMultiplier = ThumbnailDistance;
        var snapshot = cameraObject.AddComponent<LevelPreviewSnapshot>();
        snapshot.Camera = cameraObject.AddComponent<Camera>();
        snapshot.Camera.FieldOfView = ThumbnailFieldOfView;
        return snapshot;
    }

    private static void AddBlockCameras()
    {
        var cardCamera = MakeBlockCamera("Card Camera");
        var boundsRenderer = cardCamera.SceneObject.AddComponent<RenderMeshWithBounds>();
        boundsRenderer.Camera = cardCamera;
        boundsRenderer.clampBoundsToCube = true;
        boundsRenderer.renderPrefab = MakeEdge();
        cardCamera.SceneObject.AddComponent<ScreenshotPrefab>();

        // Each selection takes a picture, and a shadow map would cost many times as much as this small picture itself.
        var portraitCamera = MakeBlockCamera("Portrait Camera");
        portraitCamera.SunShadows = false;
        portraitCamera.SceneObject.AddComponent<BlockPortrait>();
    }

    private static Camera MakeBlockCamera(string name)
    {
        var camera = new SceneObject(name).AddComponent<Camera>();
        camera.Enabled = false;
        camera.Orthographic = true;
        camera.ShowsPaper = false;
        camera.BackgroundColor = Color.Clear;
        camera.CullingMask = Layers.Mask(Layers.BlockPreview);
        camera.FreezesAnimations = true;
        return camera;
    }

    /// <summary>
    /// An edge of the box around a block: a bar, 1 long, from its origin along x. It's only a template for copies, so it lies below an
    /// inactive object.
    /// </summary>
    private static MeshRenderer MakeEdge()
    {
        var inactiveParent = new SceneObject("Samples") { Active = false };
        var edge = new SceneObject("Edge", inactiveParent.Transform);
        var filter = edge.AddComponent<MeshFilter>();
        filter.SharedMesh = MeshShapes.Cube;
        filter.Mesh.Vertices = Array.ConvertAll(filter.Mesh.Vertices, corner => corner + Vector3.Right / 2);
        filter.Mesh.RecalculateBounds();
        var renderer = edge.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = new Material(Material.Unlit);
        renderer.ShadowCasting = ShadowCastingMode.Off;
        return renderer;
    }
}
