/*
 * Lays a floor with a collider, a camera and a light, then adds a component that creates one
 * steerable ball per skin when it starts. The camera has to exist before that, because
 * CreatePlayer hands the main camera to each ball.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using static Rollendra.Tools.Galleries.SceneParts;

namespace Rollendra.Tools.Galleries;

/// <summary>One ball for each skin in a row, all steered by the same keys.</summary>
public sealed class PreviewAllSkins : Component
{
    /// <summary>
    /// Lies 0.41 below zero, the marble radius used elsewhere in the gallery, so balls placed at y
    /// 0 rest on the floor.
    /// </summary>
    private const float FloorHeight = -0.41f;

    public string ballPrefab = "Entities/Actor/Ball";

    /// <summary>
    /// Maps lower-case file names to template paths. Two names that differ only in case or folder
    /// would make ToDictionary throw.
    /// </summary>
    private readonly Dictionary<string, string> skinPrefabs =
        TemplateRegistry.In("Entities/Actor/Skins").ToDictionary(path => Path.GetFileName(path).ToLowerInvariant());

    public static void Build()
    {
        Atmosphere.UseBackground(Palette.Blue.Background);
        Light.MakeSun();
        var floor = Box(new(-20, FloorHeight - 1, -14), new(20, FloorHeight, 26), Palette.Blue.Floor);
        floor.SceneObject.AddComponent<BoxCollider>();
        Camera(new Vector3(10, 11, 6), new Vector3(0, 0, 6)).BackgroundColor = Palette.Blue.Background;
        LevelStage.Build();
        new SceneObject("Skins").AddComponent<PreviewAllSkins>();
    }

    protected override void Start()
    {
        // Balls stand one unit apart along z, and the floor ends at z 26.
        foreach (var (index, skin) in skinPrefabs.Keys.Index())
            CreatePlayer(Player.Defaults[0], TeamType.Team1, skin).Transform.Position = new Vector3(0, 0, index);
    }

    public GameEntity CreatePlayer(Player player, TeamType team, string skin)
    {
        var entity = TemplateRegistry.Create(ballPrefab).GetComponent<GameEntity>()!;
        entity.Owner = player;
        entity.SceneObject.Name = player.Name ?? "";
        entity.Team = team;
        entity.Camera = Engine.Graphics.Camera.Main;
        // Each ball has an input object of its own, but all read the same keys.
        entity.SceneObject.AddComponent<HumanController>().Input = entity.SceneObject.AddComponent<CustomInput>();
        SetSkinUnchecked(entity, skin).Highlight = Extensions.hexToColor(player.Color);
        return entity;
    }

    /// <summary>
    /// The name may be in any case, but an unknown one throws KeyNotFoundException.
    /// </summary>
    public Skin SetSkinUnchecked(GameEntity entity, string skin)
    {
        var made = TemplateRegistry.Create(skinPrefabs[skin.ToLowerInvariant()]).GetComponent<Skin>()!;
        entity.Skin = made;
        made.Attach(entity);
        return made;
    }

    /// <summary>The arrow keys or WASD, for every slot.</summary>
    private sealed class CustomInput : InputManager
    {
        /// <summary>
        /// Opposite keys cancel out, and normalizing keeps diagonals from being faster: (1, 1)
        /// becomes about (0.71, 0.71).
        /// </summary>
        public override Vector2 GetInput(PlayerSlot slot) => new Vector2(
            Held(KeyCode.RightArrow, KeyCode.D) - Held(KeyCode.LeftArrow, KeyCode.A),
            Held(KeyCode.UpArrow, KeyCode.W) - Held(KeyCode.DownArrow, KeyCode.S)).Normalized;

        private static int Held(KeyCode arrow, KeyCode letter) => Keyboard.IsDown(arrow) || Keyboard.IsDown(letter) ? 1 : 0;
    }
}
