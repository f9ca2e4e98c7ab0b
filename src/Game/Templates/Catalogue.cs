using Rollendra.Game.Blocks;

namespace Rollendra.Game.Templates;

/// <summary>How the level editor's palette offers the templates: in which category, in which order and under which name.</summary>
internal static class Catalogue
{
    /// <summary>More than 1, so that ready-made blocks can be placed between two templates.</summary>
    private const int PriorityStep = 10;

    /// <summary>
    /// Top to bottom as in the palette. A name is the id with spaces between its words, unless another stands after "=". The palette
    /// opens on the category that is first in the alphabet, which is why the track is called "Blocks".
    /// </summary>
    private static readonly (string Category, string[] Entries)[] shelves =
    [
        ("Blocks",
        [
            "Block", "BlockAlt=Accent Block", "BoxCurve=Bend", "Disc", "SpeedStrip", "EasySlide=Gutter", "Rail", "Tube",
            "StraightSlide=Ramp", "SlideBlock=Banked Turn", "Curve=Round Corner", "FreeSlide", "RailBlock=Curved Rail",
            "Cone=Cone Block", "Teleport", "MeshCut=Cut", "Container=Group",
        ]),
        ("Race", ["Start", "Checkpoint", "Finish", "DeathZone"]),
        ("Obstacles",
        [
            "RoundBumper", "CornerBumper", "BlockBumper=Floor Bumper", "ProceduralBumper=Bumper Rail", "Catapult", "Fan",
            "Punch=Boxing Glove", "Mace", "Knife", "Saw=Cutting Saw", "Emitter",
        ]),
        ("Enemies", ["Slime", "Vacuum", "BowlingBall", "SawBlade", "ConeEnemy=Shy Cone", "Blocker", "Boundary"]),
        ("Zones", ["Trigger", "ForceZone", "FrictionZone", "GravityZone", "InvincibleZone", "HintZone", "Grid"]),
        ("Scenery", ["Text", "Light", "Water", "TintedBlock", "Model", "Quad", "Decal", "Cloth"]),
        ("Secrets", ["SecretArea", "SecretPads", "SecretPath", "SkinPickup", "SkinShop"]),
    ];

    /// <summary>The favourites at the beginning: blocks that nearly every level needs.</summary>
    private static readonly string[] favorites = ["Block", "BlockAlt", "BoxCurve", "Start", "Checkpoint", "Finish"];

    private static readonly Dictionary<string, (string Category, string Name, int Priority)> paletteEntries = ReadShelves();

    /// <summary>Sets where the palette offers the block. A template that isn't listed lands in "Other".</summary>
    public static void SetPaletteEntry(Block block)
    {
        if (!paletteEntries.TryGetValue(block.ID!, out var entry)) return;
        block.Category = entry.Category;
        block.Alias = entry.Name;
        block.Priority = entry.Priority;
        block.Favorite = favorites.Contains(block.ID);
    }

    /// <summary>Finds each template's place in the palette, by its id.</summary>
    private static Dictionary<string, (string, string, int)> ReadShelves()
    {
        var entriesById = new Dictionary<string, (string, string, int)>();
        var priority = shelves.Sum(shelf => shelf.Entries.Length) * PriorityStep;
        foreach (var (category, entries) in shelves)
        {
            foreach (var entry in entries)
            {
                var idAndName = entry.Split('=');
                var id = idAndName[0];
                var name = idAndName.Length > 1 ? idAndName[1] : id.SplitCamelCase();
                entriesById.Add(id, (category, name, priority));
                priority -= PriorityStep;
            }
        }

        return entriesById;
    }
}
