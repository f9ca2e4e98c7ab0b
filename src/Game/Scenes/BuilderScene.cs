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

/// <summary>The level editor. The edited blocks are children of the object "Editor". Everything else is outside it.</summary>
public static class BuilderScene
{
    public const string Name = "Builder";

    /// <summary>In degrees.</summary>
    private const float ThumbnailFieldOfView = 35;

    /// <summary>As a multiple of the camera's distance in a race.</summary>
    private const float ThumbnailDistance = 1.3f;

    public static void Build()
    {
        UiTheme.Editor.UseInScene();
        Light.MakeSun();
        Atmosphere.Fog = false;

        var builder = new SceneObject("Editor") { Tag = Tags.InGameEditor }.AddComponent<BuilderManager>();
        builder.tools = AddTools();
        builder.backup = new SceneObject("Backup").AddComponent<BuilderBackup>();
        builder.levelPreviewSnapshot = AddThumbnailCamera();
        AddBlockCameras();
        var materialPictures = new SceneObject("Material Camera").AddComponent<MaterialSnap>();

        // The cached pictures may show materials of the level that was open before.
        builder.OnLoaded += materialPictures.ClearCache;
        AddControls(builder.tools, builder.backup);

        // Creates the toasts. Other code finds them through Toasts.Instance.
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
        var editorCamera = tools.Camera;

        // The initial view direction is the same as in a race.
        editorCamera.TurnTo(Quaternion.LookRotation(-LevelSceneTemplates.ChaseOffset));
        var cameraManager = new SceneObject("Camera Manager") { Tag = Tags.CameraManager }.AddComponent<CameraManager>();
        cameraManager[PlayerSlot.P1] = editorCamera.Camera;
        return tools;
    }

    private static void AddControls(EditorTools tools, BuilderBackup backup)
    {
        var controls = new SceneObject("Controls");
        var cameraControls = controls.AddComponent<CameraControls>();
        cameraControls.tools = tools;
        controls.AddComponent<KeyboardListener>().CameraControls = cameraControls;
        controls.AddComponent<ContextMenu>();
        controls.AddComponent<InterruptQuit>().OnQuitWithoutSaving += backup.BackUpNow;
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

    /// <summary>Adds a camera for the thumbnails of the block palette, and one for the picture of the selected block.</summary>
    private static void AddBlockCameras()
    {
        var cardCamera = CreateBlockCamera("Card Camera");
        var thumbnailRenderer = cardCamera.SceneObject.AddComponent<RenderMeshWithBounds>();
        thumbnailRenderer.Camera = cardCamera;
        thumbnailRenderer.clampBoundsToCube = true;

        // Thumbnails can show the bounding box of the block. Its edges are copies of this template.
        thumbnailRenderer.renderPrefab = CreateBoxEdgeTemplate();
        cardCamera.SceneObject.AddComponent<ScreenshotPrefab>();

        // No shadows: the picture is taken whenever a block is selected, and a shadow map would take much longer than this small picture.
        var portraitCamera = CreateBlockCamera("Portrait Camera");
        portraitCamera.SunShadows = false;
        portraitCamera.SceneObject.AddComponent<BlockPortrait>();
    }

    private static Camera CreateBlockCamera(string name)
    {
        var camera = new SceneObject(name).AddComponent<Camera>();
        camera.Enabled = false;
        camera.Orthographic = true;
        camera.ShowsBackgroundSheet = false;
        camera.BackgroundColor = Color.Clear;
        camera.CullingMask = Layers.Mask(Layers.BlockPreview);
        camera.FreezesAnimations = true;
        return camera;
    }

    /// <summary>
    /// Creates the template for the edges of the box around a block: a bar of length 1 that starts at its origin and extends along x. Its
    /// parent is inactive, so that only copies of it are visible.
    /// </summary>
    private static MeshRenderer CreateBoxEdgeTemplate()
    {
        var inactiveParent = new SceneObject("Samples") { Active = false };
        var edge = new SceneObject("Edge", inactiveParent.Transform);
        var filter = edge.AddComponent<MeshFilter>();
        filter.SharedMesh = MeshShapes.Cube;

        // MeshFilter.Mesh is a copy, so that the shared cube isn't changed.
        var mesh = filter.Mesh;
        mesh.Vertices = Array.ConvertAll(mesh.Vertices, corner => corner + Vector3.Right / 2);
        mesh.RecalculateBounds();
        var renderer = edge.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = new Material(Material.Unlit);
        renderer.ShadowCasting = ShadowCastingMode.Off;
        return renderer;
    }
}
