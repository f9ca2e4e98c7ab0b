/*
 * Shows the skins on balls in a grid, followed by two balls that keep receiving an effect. Build
 * lays the floor and hands out places from one running counter, Add turns a place into a position
 * and dresses the ball, and Suffering repeats the effect.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using static Rollendra.Tools.Galleries.SceneParts;

namespace Rollendra.Tools.Galleries;

/// <summary>All skins and effects side by side, each on a ball of its own, seen as players see them but from near by.</summary>
public static class SkinGallery
{
    private const int Columns = 6;
    private const float Gap = 1.7f;

    public static void Build()
    {
        var colors = Palette.Blue;
        Atmosphere.UseBackground(colors.Background);
        Light.MakeSun();
        for (var x = -10; x < 10; x += 2)
            for (var z = -10; z < 10; z += 2)
                Box(new(x, -0.5f, z), new(x + 2, 0, z + 2), ((x + z) / 2 & 1) == 0 ? colors.Floor : colors.FloorAlt);
        // One collider serves for all the tiles. Its centre at -0.5 and height of 1 put its top at
        // 0, level with theirs.
        var ground = new SceneObject("Ground").AddComponent<BoxCollider>();
        ground.Center = new Vector3(0, -0.5f, 0);
        ground.Size = new Vector3(20, 1, 20);
        Camera(new Vector3(5.2f, 8.4f, -5.2f), new Vector3(0.15f, 0, -0.15f)).BackgroundColor = colors.Background;

        var place = 0;
        foreach (var player in Player.Defaults) Add("default", player, place++);
        foreach (var path in TemplateRegistry.In("Entities/Actor/Skins"))
        {
            var id = path[(path.LastIndexOf('/') + 1)..];
            // The default skin is skipped because each default player already wears it above.
            // Arguments are evaluated from left to right, so the owner is picked before place goes
            // up.
            if (id != "default") Add(id, Player.Defaults[place % 4], place++);
        }

        foreach (var effect in new[] { "Dizzy", "slime" })
            Add("default", Player.Defaults[place % 4], place++).SceneObject.AddComponent<Suffering>().Effect = effect;
        LevelStage.Build();
    }

    private static GameEntity Add(string id, Player owner, int place)
    {
        var ball = TemplateRegistry.Create("Entities/Actor/Ball");
        var right = new Vector3(1, 0, 1).Normalized;
        var near = new Vector3(1, 0, -1).Normalized;
        // The axes are turned by 45 degrees to match the camera, so rows run across the picture.
        // Place 7 is column 1, row 1: -1.5 * 1.7 = -2.55 along right and 0 along near.
        ball.Transform.Position = right * ((place % Columns - (Columns - 1) / 2f) * Gap) + near * ((place / Columns - 1) * Gap)
            + Vector3.Up * 0.41f;
        var entity = ball.GetComponent<GameEntity>()!;
        entity.Owner = owner;
        entity.Skin = TemplateRegistry.Create("Entities/Actor/Skins/" + id).GetComponentInChildren<Skin>()!;
        entity.Skin.Attach(entity);
        entity.Revive();
        return entity;
    }

    /// <summary>Gets the same effect again and again.</summary>
    private sealed class Suffering : Component
    {
        private const float Pause = 1.5f;
        private double next;
        public string Effect = "";

        protected override void Update()
        {
            if (Clock.Time < next) return;
            // Counted from now and not from the old value, so a long frame delays the next effect
            // instead of causing a burst.
            next = Clock.Time + Pause;
            GetComponent<GameEntity>()!.ApplyEffect(Effect);
        }
    }
}
