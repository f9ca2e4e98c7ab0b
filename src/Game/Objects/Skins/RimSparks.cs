using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Emits sparks where a metal marble scrapes along a wall.</summary>
public sealed class RimSparks : Component
{
    private const float MinScrapeSpeed = 5;

    /// <summary>
    /// Contacts whose normal points up or down by more than this belong to a floor or a ceiling, not to a wall. The marble's own gravity
    /// tells where down is.
    /// </summary>
    private const float MinFloorNormalHeight = 0.5f;

    public MarbleRenderer marble = null!;
    public ParticleSystem sparks = null!;

    private CollisionCallback? contacts;
    private Gravity? gravity;

    protected override void Start()
    {
        var ball = GetComponent<Skin>() is { InSync: true } skin ? skin.Player : null;
        contacts = ball?.GetComponent<CollisionCallback>();
        gravity = ball?.GetComponent<Gravity>();
        if (contacts != null) contacts!.OnStay += Scrape;
    }

    /// <summary>Emits sparks at each point where the marble scrapes along a wall fast enough.</summary>
    private void Scrape(Collision collision)
    {
        // Only static objects, which have no body, count as walls.
        if (marble.Look != MarbleLook.Metal || collision.Body != null) return;
        var up = -(gravity?.Direction ?? Vector3.Down);
        for (var i = 0; i < collision.Contacts.Count; i++)
        {
            var contact = collision.Contacts[i];
            if (MathF.Abs(Vector3.Dot(contact.Normal, up)) > MinFloorNormalHeight) continue;
            var velocity = -collision.RelativeVelocity;
            var alongWall = velocity - contact.Normal * Vector3.Dot(velocity, contact.Normal);
            if (alongWall.Length < MinScrapeSpeed) continue;

            // Sparks fly backwards, a little away from the wall and a little up.
            var sparkDirection = contact.Normal * 0.5f - alongWall.Normalized + up * 0.4f;
            sparks.Transform.SetPositionAndRotation(contact.Point, Quaternion.LookRotation(sparkDirection));
            sparks.Emit(2);
        }
    }

    protected override void OnDestroy()
    {
        if (contacts is not null) contacts.OnStay -= Scrape;
    }
}
